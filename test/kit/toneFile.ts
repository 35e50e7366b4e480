/** A sound to play: a soft tone as a WAV file, 8,000 samples a second. */
export function toneFile(seconds: number): Blob {
  const samples = Uint8Array.from({ length: seconds * 8000 }, (_, i) => 128 + 20 * Math.sin(i / 6))
  const head = new DataView(new ArrayBuffer(44))
  const texts = { 0: 'RIFF', 8: 'WAVE', 12: 'fmt ', 36: 'data' }
  for (const [at, text] of Object.entries(texts)) {
    for (let i = 0; i < 4; i++) head.setUint8(Number(at) + i, text.charCodeAt(i))
  }
  head.setUint32(4, 36 + samples.length, true)
  head.setUint32(16, 16, true)
  head.setUint16(20, 1, true)
  head.setUint16(22, 1, true)
  head.setUint32(24, 8000, true)
  head.setUint32(28, 8000, true)
  head.setUint16(32, 1, true)
  head.setUint16(34, 8, true)
  head.setUint32(40, samples.length, true)
  return new Blob([head, samples], { type: 'audio/wav' })
}
