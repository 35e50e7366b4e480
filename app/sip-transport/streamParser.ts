const CR = 13
const LF = 10

/** Cuts a byte stream into SIP messages. Each read may bring part of one, one, or several. */
export function createStreamParser(onMessage: (message: string) => void): (chunk: Buffer) => void {
  let chunks: Buffer[] = []
  let size = 0
  /** A message whose length is known is not looked at again before it is all there. */
  let wanted = 0

  return chunk => {
    chunks.push(chunk)
    size += chunk.length
    if (size < wanted) return

    const buffer = chunks.length === 1 ? chunk : Buffer.concat(chunks, size)
    let start = 0
    wanted = 0
    for (;;) {
      // Line breaks between messages keep the connection alive and say nothing.
      while (buffer[start] === CR && buffer[start + 1] === LF) start += 2
      const headEnd = buffer.indexOf('\r\n\r\n', start)
      if (headEnd < 0) break
      const end = headEnd + 4 + bodyLength(buffer.toString('utf8', start, headEnd))
      if (end > buffer.length) {
        wanted = end - start
        break
      }
      onMessage(buffer.toString('utf8', start, end))
      start = end
    }
    chunks = start < buffer.length ? [buffer.subarray(start)] : []
    size = buffer.length - start
  }
}

function bodyLength(head: string): number {
  return Number(/^(?:content-length|l)[ \t]*:[ \t]*(\d+)/im.exec(head)?.[1] ?? 0)
}
