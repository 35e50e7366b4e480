/**
 * A program started from a launcher, or from a terminal that has closed since,
 * must not end because nobody reads its log lines any more.
 */
export function guardStreams(streams: readonly NodeJS.WritableStream[]): void {
  for (const stream of streams) {
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code !== 'EPIPE' && error.code !== 'ERR_STREAM_DESTROYED') throw error
    })
  }
}
