import { spawn } from 'node:child_process'
import type { Display, PowerSaveBlocker, Rectangle, Screen, Shell } from 'electron'
import { commandLine } from './commandLine'
import { Guarded, type Plays } from './guarded'
import { headlessScreen } from './memoryWindowManager'
import { requireReady } from './readiness'

/** What the desktop was told, for tests to read. */
export const desktop = {
  opened: [] as string[],
  badge: 0,
  blockers: new Set<number>(),
  protocols: [] as string[],
}

const areas = { screen: headlessScreen as Rectangle, workArea: headlessScreen as Rectangle }

export function setScreen(screen: Rectangle, workArea: Rectangle): void {
  Object.assign(areas, { screen, workArea })
}

class StandInScreen extends Guarded implements Plays<Screen> {
  getPrimaryDisplay(): Display {
    requireReady('screen')
    const { screen, workArea } = areas
    const display = { id: 1, scaleFactor: 1, rotation: 0, bounds: { ...screen }, workArea: { ...workArea } }
    const { width, height } = workArea
    const sizes = { size: { width: screen.width, height: screen.height }, workAreaSize: { width, height } }
    return { ...display, ...sizes } as Display
  }

  getDisplayMatching(): Display {
    return this.getPrimaryDisplay()
  }
}

class StandInShell extends Guarded implements Plays<Shell> {
  async openExternal(url: string): Promise<void> {
    desktop.opened.push(url)
    if (commandLine.hasSwitch('headless') || !process.env.DISPLAY) return
    await new Promise<void>((resolve, reject) => {
      const opener = spawn('xdg-open', [url], { detached: true, stdio: 'ignore' })
      opener.once('error', reject).once('spawn', resolve).unref()
    })
  }
}

class StandInBlocker extends Guarded implements Plays<PowerSaveBlocker> {
  private lastId = 0

  start(): number {
    desktop.blockers.add(++this.lastId)
    return this.lastId
  }
  stop(id: number): boolean {
    return desktop.blockers.delete(id)
  }
}

/** Chromium lets the user choose by itself. */
export const desktopCapturer = { getSources: async () => [] }
export const screen = new StandInScreen()
export const shell = new StandInShell()
export const powerSaveBlocker = new StandInBlocker()
