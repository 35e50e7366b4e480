import { createRequire } from 'node:module'
import { root, run } from './setup.mjs'

/** Builds the pages and the host into dist/. */
export function build(env = {}) {
  run('vite', ['build', '--logLevel', 'warn'], { env })
  buildHost(env)
}

export function buildHost(env = {}) {
  // Loaded here, because the scripts start before the packages are installed.
  const { buildSync } = createRequire(import.meta.url)('esbuild')
  const common = {
    absWorkingDir: root,
    bundle: true,
    platform: 'node',
    target: 'node24',
    format: 'cjs',
    logLevel: 'warning',
    external: ['electron'],
  }
  buildSync({
    ...common,
    entryPoints: ['app/main/main.ts'],
    packages: 'external',
    define: buildVariables({ ...process.env, ...env }),
    outfile: 'dist/host/main.cjs',
  })
  buildSync({ ...common, entryPoints: ['app/bridge/preload.ts'], outfile: 'dist/host/preload.cjs' })
}

/** Host and pages must agree on the services' addresses, so the host's are fixed at the same moment. */
function buildVariables(env) {
  const names = ['MARNU_CHAT_API_URL', 'MARNU_TASKS_URL']
  return Object.fromEntries(
    names.map(name => [`process.env.${name}`, JSON.stringify(env[name]) ?? 'undefined']),
  )
}

if (process.argv[1]?.endsWith('build.mjs')) build()
