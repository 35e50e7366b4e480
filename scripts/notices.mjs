import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { root } from './setup.mjs'

/** Tools whose own code or styles end up in the built program. */
const building = ['tailwindcss', 'vite']

/** The licences of everything that the program may contain, each text once. */
export function writeNotices(file) {
  const { packages } = JSON.parse(readFileSync(path.join(root, 'package-lock.json'), 'utf8'))
  const namesOf = new Map()
  for (const [folder, { dev, optional, version, license }] of Object.entries(packages)) {
    const name = folder.replace(/^.*node_modules\//, '')
    // The native parts of command-line tools are optional; the program contains none.
    if (!folder || optional || (dev && !building.includes(name))) continue
    const text = licenseText(path.join(root, folder)) ?? `Licence: ${license}`
    namesOf.set(text, [...(namesOf.get(text) ?? []), `${name} ${version}`])
  }
  const parts = [...namesOf].map(([text, names]) => `${names.join('\n')}\n\n${text}`)
  const title = 'This program contains the following packages. Electron has a list of its own beside it.'
  writeFileSync(file, [title, ...parts].join(`\n\n${'-'.repeat(80)}\n\n`))
}

function licenseText(folder) {
  const names = readdirSync(folder).filter(name => /^(licen[cs]e|copying|notice)/i.test(name))
  return names.length === 0
    ? null
    : names.map(name => readFileSync(path.join(folder, name), 'utf8').trim()).join('\n\n')
}
