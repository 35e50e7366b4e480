import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = path.resolve(fileURLToPath(import.meta.url), '../..')
const stamp = path.join(root, 'node_modules/.installed')

/** Runs a command in the project with its own Node first on PATH; ends this process when it fails. */
export function run(command, args, { env = {}, optional = false, quiet = false } = {}) {
  const bin = path.join(root, 'node_modules/.bin')
  const result = spawnSync(command, args, {
    cwd: root,
    stdio: quiet ? 'ignore' : 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, PATH: `${bin}${path.delimiter}${process.env.PATH}`, ...env },
  })
  if (result.status !== 0 && !optional) process.exit(result.status ?? 1)
  return result.status === 0
}

/** Installs the packages of the lock file, once for each lock file. */
export function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(path.join(root, 'package-lock.json')))
    .digest('hex')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return
  console.log('Installing packages…')
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])
  writeFileSync(stamp, lock)
}

/** Installs the missing Debian packages where that is possible; answers whether all are there. */
export function installDebianPackages(packages) {
  const has = name => spawnSync('dpkg', ['-s', name], { stdio: 'ignore' }).status === 0
  const missing = () => packages.filter(name => !has(name))
  if (process.platform !== 'linux' || !existsSync('/usr/bin/apt-get')) return false
  const wanted = missing()
  if (wanted.length === 0) return true
  if (process.getuid?.() !== 0) return false
  console.log(`Installing ${wanted.join(', ')}…`)
  const env = { DEBIAN_FRONTEND: 'noninteractive' }
  run('apt-get', ['update', '-qq'], { optional: true, env })
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...wanted], {
    optional: true,
    quiet: true,
    env,
  })
  return missing().length === 0
}
