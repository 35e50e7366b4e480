import Module from 'node:module'
import { app } from './app'
import * as electron from './electron'
import { answerTests } from './inspect'

/**
 * Loaded before the host (`node -r`): from now on `require('electron')` gives the
 * stand-in, and Chromium starts once the host's first lines have run.
 */
const loader = Module as unknown as { _load(request: string, ...rest: unknown[]): unknown }
const load = loader._load
loader._load = function (request, ...rest) {
  return request === 'electron' ? electron : load.call(this, request, ...rest)
}

// Where a packager would have left its notes.
Object.assign(process, { resourcesPath: __dirname })

// Electron reports a forgotten rejection and goes on; Node would end the program.
process.on('unhandledRejection', reason => console.error('[stand-in] Unhandled rejection:', reason))
for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.on(signal, () => app.quit())

if (process.send) answerTests()

setImmediate(() => {
  app.start().catch(error => {
    console.error(error.message)
    process.exit(1)
  })
})
