const PERIOD = 4000
const VOLUME = 0.18

/** What the caller hears until the other side answers: a second of tone every four. Returns the way to stop it. */
export function startRingback(): () => void {
  let context = playBurst()
  const timer = setInterval(() => {
    void context?.close()
    context = playBurst()
  }, PERIOD)
  return () => {
    clearInterval(timer)
    void context?.close()
    context = undefined
  }
}

/** A context that stays open keeps the sound device awake, so each burst has its own. */
function playBurst(): AudioContext | undefined {
  try {
    const context = new AudioContext()
    const start = context.currentTime
    const volume = context.createGain()
    volume.gain.setValueAtTime(0, start)
    volume.gain.linearRampToValueAtTime(VOLUME, start + 0.02)
    volume.gain.setValueAtTime(VOLUME, start + 0.95)
    volume.gain.linearRampToValueAtTime(0, start + 1)
    volume.connect(context.destination)
    for (const frequency of [440, 480]) {
      const tone = new OscillatorNode(context, { frequency })
      tone.connect(volume)
      tone.start(start)
      tone.stop(start + 1)
    }
    return context
  } catch {
    // A call without this tone is still a call.
    return undefined
  }
}
