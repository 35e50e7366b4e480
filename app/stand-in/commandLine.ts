import type { CommandLine } from 'electron'

/** The switches after the script's name, as Electron reads them, and those the host adds. */
const switches = new Map<string, string>()

for (const argument of process.argv.slice(2)) {
  const [, name, value] = /^--([^=]+)(?:=(.*))?$/s.exec(argument) ?? []
  if (name) switches.set(name, value ?? '')
}

/** Ours, not Chromium's: they are set by the stand-in itself. */
const own = new Set(['user-data-dir', 'headless'])

export const commandLine = {
  appendSwitch(name: string, value = '') {
    switches.set(name, value)
  },
  hasSwitch: (name: string) => switches.has(name),
  getSwitchValue: (name: string) => switches.get(name) ?? '',

  forChromium(headless: boolean): string[] {
    return [...switches]
      .filter(([name]) => !own.has(name) && !(headless && name === 'ozone-platform'))
      .map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`))
  },
} satisfies Pick<CommandLine, 'appendSwitch' | 'hasSwitch' | 'getSwitchValue'> & Record<string, unknown>
