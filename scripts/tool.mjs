// Runs a tool of the project, also in a fresh clone: `node scripts/tool.mjs biome check .`
import { installPackages, run } from './setup.mjs'

installPackages()
run(process.argv[2], process.argv.slice(3))
