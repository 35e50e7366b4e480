import { toPcm16 } from './pcm'

// Runs on the audio rendering thread, which the DOM's types leave out.
declare const sampleRate: number
declare function registerProcessor(name: string, processor: new () => unknown): void
declare const AudioWorkletProcessor: new () => { readonly port: MessagePort }

/** Hands over a tenth of a second at a time. */
class PcmWorklet extends AudioWorkletProcessor {
  private readonly size = Math.round(sampleRate / 10)
  private chunk = new Int16Array(this.size)
  private filled = 0

  process([channels]: Float32Array[][]): boolean {
    let samples = channels?.[0] ?? new Float32Array()
    while (samples.length > 0) {
      const part = samples.subarray(0, this.size - this.filled)
      toPcm16(part, this.chunk, this.filled)
      samples = samples.subarray(part.length)
      this.filled += part.length
      if (this.filled === this.size) this.handOver()
    }
    return true
  }

  private handOver(): void {
    this.port.postMessage(this.chunk.buffer, [this.chunk.buffer])
    this.chunk = new Int16Array(this.size)
    this.filled = 0
  }
}

registerProcessor('marnu-pcm-worklet', PcmWorklet)
