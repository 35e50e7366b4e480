// Runs a packed program on the stand-in for Electron; the program that package.mjs packs there calls it.
import { mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { extractAll } from '@electron/asar'

const [node, , started, ...given] = process.argv
const executable = realpathSync(started)
const resourcesPath = path.join(path.dirname(executable), 'resources')

// Electron reads inside the archive, Node does not.
const folder = mkdtempSync(path.join(tmpdir(), 'marnu-packed-'))
extractAll(path.join(resourcesPath, 'app.asar'), folder)
process.on('exit', () => rmSync(folder, { recursive: true, force: true }))

const main = path.join(folder, 'dist/host/main.cjs')
process.argv = [node, main, ...given]
const require = createRequire(import.meta.url)
require('../dist/stand-in/register.cjs')
Object.assign(process, { execPath: executable, resourcesPath })
Object.assign(require('electron').app, { isPackaged: true })
require(main)
