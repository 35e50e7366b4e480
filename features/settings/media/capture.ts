/**
 * Captures a device until the answer is called. A stream that arrives after that is stopped at once:
 * nothing else would ever turn the device off again.
 */
export function capture(
  constraints: MediaStreamConstraints,
  onStream: (stream: MediaStream) => (() => void) | undefined,
  onFailure: () => void,
): () => void {
  let hasEnded = false
  let end = () => {}
  navigator.mediaDevices?.getUserMedia(constraints).then(
    stream => {
      const stop = () => {
        for (const track of stream.getTracks()) track.stop()
      }
      if (hasEnded) return stop()
      const release = onStream(stream)
      end = () => {
        release?.()
        stop()
      }
    },
    () => hasEnded || onFailure(),
  )
  return () => {
    hasEnded = true
    end()
  }
}
