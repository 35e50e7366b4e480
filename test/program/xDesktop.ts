import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { type AtomName, X11Display } from '../../app/stand-in/x11Display'
import { wait } from '../../core/wait'

export const isDesktopInstalled = ['Xvfb', 'openbox'].every(name => spawnSync('which', [name]).status === 0)

/** A real X11 desktop that nobody sees, with a window manager. */
interface XDesktop extends AsyncDisposable {
  /** For `launch({ display })`. */
  name: string
  screen: X11Display
  /** The managed window of this width; undefined while none shows. */
  findWindow(width: number): Promise<number | undefined>
  has(window: number, state: AtomName): Promise<boolean>
}

export async function startDesktop(): Promise<XDesktop> {
  const server = spawn('Xvfb', ['-displayfd', '3', '-noreset', '-screen', '0', '1920x1080x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [number] = await once(server.stdio[3] as Readable, 'data')
  const name = `:${String(number).trim()}`
  const manager = spawn('openbox', { env: { ...process.env, DISPLAY: name }, stdio: 'ignore' })
  const screen = await X11Display.open(name)
  const has = async (property: AtomName) => (await screen.read(screen.root, property)).length > 0
  while (!((await has('_NET_SUPPORTING_WM_CHECK')) && (await has('_NET_WORKAREA')))) {
    if (manager.exitCode !== null) throw new Error('The window manager did not start')
    await wait(10)
  }

  return {
    name,
    screen,
    async findWindow(width) {
      for (const window of await screen.read(screen.root, '_NET_CLIENT_LIST')) {
        const bounds = await screen.bounds(window).catch(() => undefined)
        if (bounds?.width === width) return window
      }
      return undefined
    },
    has: async (window, state) => (await screen.read(window, '_NET_WM_STATE')).includes(screen.atom(state)),
    async [Symbol.asyncDispose]() {
      screen.close()
      manager.kill()
      server.kill()
      await once(server, 'exit')
    },
  }
}
