// Does its own set-up, then type check, lint, unit tests, page tests and whole-program tests.
import { findChromium } from './chromium.mjs'
import { installDebianPackages, installPackages, run } from './setup.mjs'

/** The PBX that registration and calls are tried against. */
const pbxPackages = [
  'kamailio',
  'kamailio-tls-modules',
  'kamailio-websocket-modules',
  'baresip-core',
  'openssl',
]

const quick = process.argv.includes('--quick')

installPackages()
run('tsc', [])
run('biome', ['check', '--error-on-warnings', '.'])
if (!quick) {
  if (!findChromium() && !installDebianPackages(['chromium'])) {
    console.error('The page tests need Chromium: install it, or name it in MARNU_CHROMIUM.')
    process.exit(1)
  }
  if (!installDebianPackages(pbxPackages)) {
    console.log(`Tests against a PBX are left out: they need ${pbxPackages.join(', ')} (Debian).`)
    if (process.env.CI === 'true') process.exit(1)
  }
  run('vitest', ['run', ...process.argv.slice(2)])
}
