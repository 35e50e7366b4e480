import { expect } from 'vitest'
import { bench } from '@/test/bench'
import { createStreamParser } from './streamParser'

/** How many bytes the work copies out of buffers, into others or into text. */
function bytesCopied(work: () => void): number {
  const { concat } = Buffer
  // biome-ignore lint/suspicious/noShadowRestrictedNames: it is Buffer's own that is counted
  const { toString } = Buffer.prototype
  let copied = 0
  Buffer.concat = (list, length) => {
    const joined = concat(list, length)
    copied += joined.length
    return joined
  }
  Buffer.prototype.toString = function (
    this: Buffer,
    encoding?: BufferEncoding,
    start = 0,
    end = this.length,
  ) {
    copied += end - start
    return toString.call(this, encoding, start, end)
  }
  try {
    work()
  } finally {
    Buffer.concat = concat
    Buffer.prototype.toString = toString
  }
  return copied
}

bench('megabytes copied to read a message of one megabyte that comes in 1,000 pieces', 4, () => {
  const body = 'x'.repeat(1_000_000)
  const message = `MESSAGE sip:a SIP/2.0\r\nContent-Length: ${body.length}\r\n\r\n${body}`
  const bytes = Buffer.from(message)
  const size = Math.ceil(bytes.length / 1000)
  const pieces = Array.from({ length: 1000 }, (_, i) => bytes.subarray(i * size, (i + 1) * size))
  const received: string[] = []
  const read = createStreamParser(text => received.push(text))
  const copied = bytesCopied(() => pieces.forEach(read))
  expect(received).toEqual([message])
  return copied / 1_000_000
})
