import type { Web } from 'sip.js'

/** Captures sound for a call. One that ends while the user is still being asked leaves no microphone on. */
export function captureMicrophone(
  constraints: MediaStreamConstraints,
  callEnded?: AbortSignal,
): Promise<MediaStream> {
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(new Error('The call ended before the microphone was ready'))
    if (callEnded?.aborted) return giveUp()
    callEnded?.addEventListener('abort', giveUp)
    capture(constraints).then(stream => {
      if (callEnded?.aborted) for (const track of stream.getTracks()) track.stop()
      else resolve(stream)
    }, reject)
  })
}

async function capture({ audio, video }: MediaStreamConstraints): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({ audio, video })
  } catch (error) {
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError'
    if (isRefused) throw new Error('This program may not use the microphone', { cause: error })
    if (typeof audio !== 'object' || !audio.deviceId) throw noMicrophone(error)
    // The headset that was chosen once is unplugged: any microphone beats none.
    const { deviceId: _, ...anyDevice } = audio
    return navigator.mediaDevices.getUserMedia({ audio: anyDevice, video }).catch(error => {
      throw noMicrophone(error)
    })
  }
}

/** The user reads it where the call should be. */
const noMicrophone = (cause: unknown) => new Error('No microphone can be used', { cause })

/** For the stack's own media handler. */
export const captureForCall: Web.MediaStreamFactory = (constraints, _handler, options) =>
  captureMicrophone(constraints, (options as { callEnded?: AbortSignal } | undefined)?.callEnded)
