import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import { promisify } from 'node:util'
import { replaceFile } from '../files/replaceFile'
import { linksEntry, programName } from '../names.mjs'
import { execValue } from './desktopEntry'
import { setIniEntry } from './iniEntry'

const SCHEMES = ['x-scheme-handler/marnu', 'x-scheme-handler/tel']

interface Registration {
  home: string
  /** The program, and the script it runs when started from sources. */
  command: readonly string[]
  icon: string
}

/** Makes this program the one that opens `tel:` and `marnu:` links, at every start: it may have moved. */
export async function registerLinuxProtocols({ home, command, icon }: Registration): Promise<void> {
  const [executable = ''] = command
  if (!existsSync(executable)) {
    // The desktop drops an entry without its program, and nobody would open the links at all.
    console.error(`[protocol] exec target missing, not registering: ${executable}`)
    return
  }
  const applications = path.join(home, '.local/share/applications')
  const exec = execValue(command)
  try {
    const iconFile = await installLinuxIcon(home, icon)
    await mkdir(applications, { recursive: true })
    await replaceFile(path.join(applications, linksEntry), desktopEntry(exec, iconFile))
    await becomeDefault(path.join(home, '.config'))
  } catch (error) {
    console.error('[protocol] Failed to register Linux protocols:', (error as Error).message)
    return
  }
  try {
    await promisify(execFile)('update-desktop-database', [applications])
    console.log(`[protocol] registered ${SCHEMES.join(', ')} -> ${exec}`)
  } catch (error) {
    console.error('[protocol] update-desktop-database:', (error as Error).message)
  }
}

function desktopEntry(exec: string, iconFile: string | null): string {
  const lines = [
    '[Desktop Entry]',
    'Version=1.0',
    `Name=${programName}`,
    'Type=Application',
    'Terminal=false',
    `Exec=${exec}`,
    ...(iconFile ? [`Icon=${iconFile}`] : []),
    `MimeType=${SCHEMES.map(scheme => `${scheme};`).join('')}`,
    'StartupWMClass=MarnuClient',
    'NoDisplay=true',
  ]
  return lines.map(line => `${line}\n`).join('')
}

/** The desktop cannot read the icon inside a packaged program. */
async function installLinuxIcon(home: string, icon: string): Promise<string | null> {
  const file = path.join(home, '.local/share/icons/hicolor/256x256/apps/marnu-client.png')
  try {
    await mkdir(path.dirname(file), { recursive: true })
    await replaceFile(file, await readFile(icon))
    return file
  } catch (error) {
    console.error('[protocol] could not install icon:', (error as Error).message)
    return null
  }
}

async function becomeDefault(config: string): Promise<void> {
  await mkdir(config, { recursive: true })
  const list = path.join(config, 'mimeapps.list')
  await setHandlers(list, await readList(list), SCHEMES)

  // The lists of single desktops are read first, so what another program left there would win.
  const desktops = (process.env.XDG_CURRENT_DESKTOP ?? '').split(':').filter(Boolean)
  for (const desktop of desktops) {
    const own = path.join(config, `${desktop.toLowerCase()}-mimeapps.list`)
    const content = await readList(own).catch(() => '')
    const listed = SCHEMES.filter(scheme => content.includes(`${scheme}=`))
    await setHandlers(own, content, listed)
  }
}

/** A missing list is an empty one. Any other failure must not end in overwriting it. */
async function readList(file: string): Promise<string> {
  try {
    // One character a byte, so that entries in any encoding come out as they went in.
    return await readFile(file, 'latin1')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return ''
    throw error
  }
}

async function setHandlers(file: string, content: string, schemes: readonly string[]): Promise<void> {
  const updated = schemes.reduce(
    (text, scheme) => setIniEntry(text, 'Default Applications', scheme, linksEntry),
    content,
  )
  if (updated !== content) await replaceFile(file, Buffer.from(updated, 'latin1'))
}
