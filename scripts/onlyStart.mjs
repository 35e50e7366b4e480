import { once } from 'node:events'
import { mkdirSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import path from 'node:path'
import { text } from 'node:stream/consumers'
import { root } from './setup.mjs'

const folder = path.join(root, 'dist')

/** Relative, because the system allows the names of such files a hundred letters. */
const door =
  process.platform === 'win32'
    ? `\\\\.\\pipe\\marnu${folder.replace(/\W/g, '-')}`
    : path.relative('', path.join(folder, 'start'))

/**
 * Of several starts in this folder only the first goes on; the others hand over what they were started
 * with, print its answer and end. Resolves to how the first sets who answers, or to null in the others.
 */
export async function becomeOnlyStart() {
  mkdirSync(folder, { recursive: true })
  for (;;) {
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
    // Left behind by a start that was killed.
    if (refusal.code === 'ECONNREFUSED') rmSync(door, { force: true })

    const host = Promise.withResolvers()
    const server = createServer({ allowHalfOpen: true }, socket => {
      let given = ''
      socket.on('error', () => {})
      socket.on('data', part => {
        given += part
      })
      socket.on('end', async () => socket.end((await host.promise)(JSON.parse(given))))
    })
    try {
      await once(server.listen(door), 'listening')
      server.unref()
      return host.resolve
    } catch {
      // Another one started at the same moment and was faster.
    }
  }
}
