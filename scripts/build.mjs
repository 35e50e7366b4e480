import { run } from './setup.mjs'

/** Builds the pages and the host into dist/. */
export function build(env = {}) {
  run('vite', ['build', '--logLevel', 'warn'], { env })
  buildHost()
}

export function buildHost() {
  const common = ['--bundle', '--platform=node', '--target=node24', '--format=cjs', '--log-level=warning']
  run('esbuild', [
    'app/main/main.ts',
    ...common,
    '--external:electron',
    '--packages=external',
    '--outfile=dist/host/main.cjs',
  ])
  run('esbuild', [
    'app/bridge/preload.ts',
    ...common,
    '--external:electron',
    '--outfile=dist/host/preload.cjs',
  ])
}

if (process.argv[1]?.endsWith('build.mjs')) build()
