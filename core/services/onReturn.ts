interface Connection {
  onConnectionChange(listener: (isConnected: boolean) => void): () => void
}

/** Calls back when the socket is up again after a loss, not when it first connects. */
export function onReturn(socket: Connection, callBack: () => void): () => void {
  let wasUp = false
  let wasLost = false
  return socket.onConnectionChange(isUp => {
    if (isUp && wasLost) callBack()
    wasLost = !isUp && (wasLost || wasUp)
    wasUp = isUp
  })
}
