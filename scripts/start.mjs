// Installs what is missing, builds, and opens the program. What follows the command
// goes to the program: `npm start -- tel:+12025550123`.
import path from 'node:path'
import { build } from './build.mjs'
import { withMockMode } from './deployment.mjs'
import { servePages } from './servePages.mjs'
import { installPackages, root } from './setup.mjs'
import { findShell, hasDisplay, openHost } from './shell.mjs'

installPackages()
const shell = hasDisplay ? findShell() : null
const env = withMockMode()
await build({ env }).catch(() => process.exit(1))

if (shell) {
  const host = openHost(shell, env)
  host.on('exit', code => process.exit(code ?? 1))
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => host.kill(signal))
} else {
  const folder = path.join(root, 'dist/pages')
  // The usual port, where it is free, keeps what the browser saved for this address.
  const { address } = await servePages(folder, 48925).catch(() => servePages(folder))
  console.log(`No display here. Open ${address} in a browser; Ctrl+C ends.`)
}
