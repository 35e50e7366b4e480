// Does its own set-up, then type check, lint, unit tests, page tests and whole-program tests.
import { findChromium } from './chromium.mjs'
import { installDebianPackages, installPackages, run } from './setup.mjs'

const quick = process.argv.includes('--quick')

installPackages()
run('tsc', [])
run('biome', ['check', '--error-on-warnings', '.'])
if (!quick) {
  if (!findChromium() && !installDebianPackages(['chromium'])) {
    console.error('The page tests need Chromium: install it, or name it in MARNU_CHROMIUM.')
    process.exit(1)
  }
  run('vitest', ['run', ...process.argv.slice(2)])
}
