// Installs what is missing, builds, and opens the program. What follows the command
// goes to the program: `npm start -- tel:+12025550123`.
import { spawn } from 'node:child_process'
import path from 'node:path'
import { build } from './build.mjs'
import { findChromium } from './chromium.mjs'
import { withMockMode } from './deployment.mjs'
import { fetchElectron, findElectron } from './electron.mjs'
import { servePages } from './servePages.mjs'
import { installDebianPackages, installPackages, projectEnv, root } from './setup.mjs'

const hasDisplay = process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

installPackages()
const shell = hasDisplay ? findShell() : null
const env = withMockMode()
await build({ env }).catch(() => process.exit(1))
if (shell) open(shell)
else await serve()

/** The command that runs the host: Electron, or Node with the stand-in and an installed Chromium. */
function findShell() {
  const electron = findElectron() ?? fetchElectron()
  if (electron) return [electron, ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []), '.']
  if (!findChromium() && !installDebianPackages(['chromium'])) {
    console.error(
      'Neither Electron nor Chromium is here. Install the package "chromium", or name one in MARNU_CHROMIUM.',
    )
    process.exit(1)
  }
  console.log('Electron is not here: the program runs on the installed Chromium.')
  return ['node', '-r', path.join(root, 'dist/stand-in/register.cjs'), 'dist/host/main.cjs']
}

function open([command, ...args]) {
  const host = spawn(command, [...args, ...process.argv.slice(2)], {
    cwd: root,
    stdio: 'inherit',
    env: projectEnv(env),
  })
  host.on('exit', code => process.exit(code ?? 1))
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => host.kill(signal))
}

async function serve() {
  const folder = path.join(root, 'dist/pages')
  // The usual port keeps what the browser saved for this origin.
  const { address } = await servePages(folder, 48925).catch(() => servePages(folder))
  console.log(`No display here. Open ${address} in a browser; Ctrl+C ends.`)
}
