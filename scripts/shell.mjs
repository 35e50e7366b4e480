import { spawn } from 'node:child_process'
import path from 'node:path'
import { findChromium } from './chromium.mjs'
import { fetchElectron, findElectron } from './electron.mjs'
import { installDebianPackages, projectEnv, root } from './setup.mjs'

export const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

/** The command that runs the built host: Electron, or Node with the stand-in and an installed Chromium. */
export function findShell() {
  const electron = findElectron() ?? fetchElectron()
  if (electron) return [electron, ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []), '.']
  if (!findChromium() && !installDebianPackages(['chromium'])) {
    console.error('Neither Electron nor Chromium is here.')
    console.error('Install the package "chromium", or name a browser like it in MARNU_CHROMIUM.')
    process.exit(1)
  }
  console.log('Electron is not here: the program runs on the installed Chromium.')
  return ['node', '-r', path.join(root, 'dist/stand-in/register.cjs'), 'dist/host/main.cjs']
}

/** Runs the host; what follows the npm command goes to the program. */
export function openHost([command, ...args], env, given = process.argv.slice(2)) {
  // Wayland lets no window place itself or stay on top, and the host's own word on it comes too late.
  const isChosen = given.some(argument => argument.startsWith('--ozone-platform'))
  if (process.platform === 'linux' && process.env.DISPLAY && !isChosen) args.push('--ozone-platform=x11')
  return spawn(command, [...args, ...given], { cwd: root, stdio: 'inherit', env: projectEnv(env) })
}
