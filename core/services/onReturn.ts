interface Connection {
  onConnectionChange(listener: (isConnected: boolean) => void): () => void
}

/** Calls back when the socket is up again after a loss, or at last after failed attempts; not when it first connects. */
export function onReturn(socket: Connection, callBack: () => void): () => void {
  let isFollowing = false
  let wasLost = false
  const stop = socket.onConnectionChange(isUp => {
    if (isUp && wasLost) callBack()
    // At first it tells how things stand: nothing is lost yet.
    wasLost = !isUp && isFollowing
  })
  isFollowing = true
  return stop
}
