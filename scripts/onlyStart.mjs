import { once } from 'node:events'
import { mkdirSync, rmSync, statSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import path from 'node:path'
import { text } from 'node:stream/consumers'
import { root } from './setup.mjs'

/**
 * Of several starts in this folder only the first goes on; the others hand over what they were started
 * with, print its answer and end. Resolves to how the first sets who answers, or to null in the others.
 */
export async function becomeOnlyStart(folder = path.join(root, 'dist')) {
  mkdirSync(folder, { recursive: true })
  // Relative, because the system allows the names of such files a hundred letters.
  const door =
    process.platform === 'win32'
      ? `\\\\.\\pipe\\marnu${folder.replace(/\W/g, '-')}`
      : path.relative('', path.join(folder, 'start'))
  const madeAt = () => statSync(door, { bigint: true, throwIfNoEntry: false })?.ctimeNs
  for (;;) {
    const seen = madeAt()
    const socket = connect({ path: door, allowHalfOpen: true })
    const refusal = await once(socket, 'connect').then(
      () => null,
      error => error,
    )
    if (!refusal) {
      socket.end(JSON.stringify(process.argv.slice(2)))
      console.log(await text(socket))
      return null
    }
    // Left behind by a start that was killed, unless another one has just put its own there.
    if (refusal.code === 'ECONNREFUSED' && madeAt() === seen) rmSync(door, { force: true })

    const host = Promise.withResolvers()
    const server = createServer({ allowHalfOpen: true }, socket => {
      let given = ''
      socket.on('error', () => {})
      socket.on('data', part => {
        given += part
      })
      socket.on('end', async () => socket.end((await host.promise)(JSON.parse(given))))
    })
    const failure = await once(server.listen(door), 'listening').then(
      () => null,
      error => error,
    )
    server.unref()
    // Another one started at the same moment and was faster. Where no such file can be made, all go on.
    if (failure?.code !== 'EADDRINUSE') return host.resolve
  }
}
