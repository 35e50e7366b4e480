/** Signed 16-bit samples, as the speech service takes them. */
export function toPcm16(
  samples: Float32Array,
  target = new Int16Array(samples.length),
  offset = 0,
): Int16Array {
  for (let i = 0; i < samples.length; i++) {
    const sample = Math.max(-1, Math.min(1, samples[i]!))
    target[offset + i] = sample < 0 ? sample * 32_768 : sample * 32_767
  }
  return target
}
