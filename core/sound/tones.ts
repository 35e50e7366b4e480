export type SoundChannel = 'incomingCall' | 'sms' | 'chat' | 'dms' | 'email'

/** Frequency in Hz, start and length in seconds, waveform, loudest gain. */
type Note = readonly [hz: number, start: number, length: number, wave?: OscillatorType, gain?: number]

const even = (
  hz: readonly number[],
  starts: readonly number[],
  length: number,
  wave?: OscillatorType,
  gain?: number,
) => starts.map((start, index): Note => [hz[index % hz.length]!, start, length, wave, gain])

const messageTones: Record<string, readonly Note[]> = {
  default: [
    [880, 0, 0.1, 'triangle', 0.2],
    [1100, 0.15, 0.15, 'triangle', 0.2],
  ],
  bubble: [
    [400, 0, 0.08, 'sine', 0.15],
    [600, 0.06, 0.1, 'sine', 0.2],
    [900, 0.12, 0.15, 'sine', 0.15],
  ],
  swoosh: [
    [300, 0, 0.3, 'sine', 0.1],
    [1200, 0.1, 0.15, 'sine', 0.2],
  ],
  click: [[1400, 0, 0.04, 'square', 0.1]],
  blip: [
    [1000, 0, 0.08, 'sine', 0.2],
    [1300, 0.1, 0.06, 'sine', 0.15],
  ],
}

const tones: Record<SoundChannel, Record<string, readonly Note[]>> = {
  incomingCall: {
    default: even([440, 480], [0, 0.18, 0.36, 0.54, 0.72, 0.9, 1.08, 1.26], 0.15),
    'retro-ring': even([600], [0, 0.12, 0.24, 0.56, 0.68, 0.8], 0.08, 'square', 0.12),
    'digital-ring': even([800, 1000], [0, 0.15, 0.3, 0.45, 0.7, 0.85], 0.12),
    'soft-ring': even([520], [0, 0.6, 1.2], 0.4, 'sine', 0.15),
    'urgent-ring': [
      ...even([880], [0, 0.13, 0.26], 0.1, 'sawtooth', 0.12),
      ...even([1100], [0.45, 0.58, 0.71], 0.1, 'sawtooth', 0.14),
    ],
  },
  sms: messageTones,
  email: messageTones,
  chat: {
    default: [
      [600, 0, 0.12, 'sine', 0.15],
      [750, 0.14, 0.12, 'sine', 0.2],
      [900, 0.28, 0.18, 'sine', 0.25],
    ],
    pop: [[520, 0, 0.12, 'square', 0.12]],
    drop: [
      [1100, 0, 0.15, 'sine', 0.2],
      [600, 0.08, 0.25, 'sine', 0.15],
    ],
    knock: [
      [200, 0, 0.06, 'triangle', 0.2],
      [200, 0.12, 0.06, 'triangle', 0.15],
    ],
    whoosh: [
      [200, 0, 0.4, 'sine', 0.08],
      [800, 0.15, 0.2, 'sine', 0.15],
    ],
  },
  dms: {
    default: [
      [520, 0, 0.2, 'triangle', 0.12],
      [660, 0.25, 0.3, 'triangle', 0.15],
    ],
    nudge: [
      [440, 0, 0.08, 'sine', 0.15],
      [440, 0.12, 0.08, 'sine', 0.12],
      [550, 0.24, 0.12, 'sine', 0.18],
    ],
    tap: [
      [800, 0, 0.06, 'triangle', 0.12],
      [1000, 0.1, 0.08, 'triangle', 0.1],
    ],
    pluck: [[700, 0, 0.25, 'triangle', 0.2]],
    harp: [
      [520, 0, 0.2, 'sine', 0.12],
      [660, 0.12, 0.2, 'sine', 0.14],
      [780, 0.24, 0.2, 'sine', 0.16],
      [1040, 0.36, 0.35, 'sine', 0.18],
    ],
  },
}

const ATTACK = 0.02
const SILENCE = 0.001

/** All sounds share one, which goes when it has been silent for a while: each costs the page a tenth of a second. */
let context: AudioContext | undefined
let closing: ReturnType<typeof setTimeout> | undefined
let busyUntil = 0

function contextFor(milliseconds: number): AudioContext {
  context ??= new AudioContext()
  busyUntil = Math.max(busyUntil, Date.now() + milliseconds + 500)
  clearTimeout(closing)
  closing = setTimeout(() => {
    void context?.close().catch(() => {})
    context = undefined
  }, busyUntil - Date.now())
  return context
}

/** Plays one pass; answers its length, 0 for a tone that the channel does not know. */
export function playTone(channel: SoundChannel, id: string): number {
  const notes = tones[channel][id]
  if (!notes) return 0
  const length = Math.max(...notes.map(([, start, length]) => start + length)) * 1000
  const context = contextFor(length)
  const now = context.currentTime
  for (const [hz, start, length, wave = 'sine', gain = 0.25] of notes) {
    const oscillator = new OscillatorNode(context, { type: wave, frequency: hz })
    const volume = new GainNode(context, { gain: 0 })
    volume.gain.setValueAtTime(0, now + start)
    volume.gain.linearRampToValueAtTime(gain, now + start + ATTACK)
    volume.gain.exponentialRampToValueAtTime(SILENCE, now + start + length)
    oscillator.connect(volume).connect(context.destination)
    oscillator.start(now + start)
    oscillator.stop(now + start + length)
  }
  return Math.round(length)
}
