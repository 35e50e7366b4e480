/** 0 to 100, by the loudest of some unsigned samples around 128. */
export function levelOf(samples: Uint8Array): number {
  let peak = 0
  for (const sample of samples) peak = Math.max(peak, Math.abs(sample - 128))
  return Math.min(100, Math.round((140 * peak) / 128))
}

/** Tells the level of a stream once for each frame drawn, until the answer is called. */
export function followLevel(stream: MediaStream, onLevel: (level: number) => void): () => void {
  const context = new AudioContext()
  const analyser = new AnalyserNode(context, { fftSize: 512 })
  context.createMediaStreamSource(stream).connect(analyser)
  const samples = new Uint8Array(analyser.fftSize)
  let frame = requestAnimationFrame(measure)

  function measure() {
    analyser.getByteTimeDomainData(samples)
    onLevel(levelOf(samples))
    frame = requestAnimationFrame(measure)
  }
  return () => {
    cancelAnimationFrame(frame)
    context.close().catch(() => {})
  }
}
