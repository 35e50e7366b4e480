/** One step on in a gallery that begins again at its end. */
export function stepGroupIndex(index: number, step: number, count: number): number {
  return count <= 0 ? 0 : (((index + step) % count) + count) % count
}
