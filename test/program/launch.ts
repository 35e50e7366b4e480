/**
 * Starts the built program, headless and with folders of its own, so any number
 * of them run at once. Everything ends with the block that launched it:
 *
 *     it('opens the inbox', async () => {
 *       await using program = await launch()            // signed in to the made-up company
 *       const page = await program.window('main')       // a Playwright page
 *       await page.getByRole('link', { name: 'Calls' }).click()
 *     })
 *
 *     const service = await startService()
 *     await using program = await launch({ api: service.api })   // a real build, made for that service
 *
 * Outside the windows: `program.desktop()` tells what tray, badge and system saw,
 * `program.clickTray()`, `program.chooseInTray('Quit')`, `program.startAgain('tel:205')`.
 * With `expect.poll(() => program.desktop())` a test waits for any of it.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { inject } from 'vitest'
import type { DesktopRequest, DesktopView } from '../../app/stand-in/inspect'
import { wait } from '../../core/wait'
import { placeholder, type ServiceName } from './builds'

export interface LaunchOptions {
  /** The addresses of a running test service; without them the program shows the made-up company. */
  api?: Partial<Record<ServiceName, string>>
  /** The main window shows an empty page in place of the program's (see plainPage.ts). */
  isPlain?: boolean
  /** The package that it was installed from, as the packager notes it beside the program. */
  packageType?: 'deb'
  /** What follows the program's name on its command line: links, switches of Chromium. */
  args?: readonly string[]
  env?: Record<string, string>
  /** An X11 display to show the windows on (see xDesktop.ts); otherwise the program runs headless. */
  display?: string
  /** A folder that an earlier launch used, to start again with what it saved. */
  folder?: string
}

const pages = {
  main: (path: string) => !path.endsWith('-window') && !path.endsWith('-window.html'),
  call: (path: string) => path.startsWith('/call-window'),
  popup: (path: string) => path.startsWith('/sms-window'),
  meeting: (path: string) => path.startsWith('/meet-window'),
}

type WindowName = keyof typeof pages

/** How long a window or an answer may take before the test fails; nothing waits this long when all is well. */
const patience = 20_000

export async function launch(options: LaunchOptions = {}): Promise<Program> {
  const folder = options.folder ?? mkdtempSync(path.join(tmpdir(), 'program-'))
  const program = new Program(folder, options)
  try {
    await program.connect()
    return program
  } catch (error) {
    await program.end()
    throw new Error(`The program did not start: ${(error as Error).message}\n${program.log}`)
  }
}

export class Program {
  /** What the host printed. */
  log = ''
  private readonly host: ChildProcess
  private readonly build: string
  private browser: Browser | undefined
  private lastRequest = 0

  constructor(
    readonly folder: string,
    private readonly options: LaunchOptions,
  ) {
    const builds = inject('builds')
    this.build = options.api ? buildFor(options, builds.service) : builds.canned
    // An earlier launch from the same folder left its own.
    rmSync(this.portNote, { force: true })
    this.host = this.spawn(['--remote-debugging-port=0', ...(options.args ?? [])])
    for (const stream of [this.host.stdout, this.host.stderr]) {
      stream?.on('data', text => {
        this.log += text
      })
    }
  }

  private get portNote(): string {
    return path.join(this.folder, 'data/engine/DevToolsActivePort')
  }

  /** Playwright beside the host: it sees every window, also those that open later. */
  async connect(): Promise<void> {
    const port = await this.until(
      () => existsSync(this.portNote) && readFileSync(this.portNote, 'utf8').split('\n')[0],
      'the host',
    )
    // The defaults would take the downloads away from the host.
    this.browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true })
  }

  /** The window once it shows its page. */
  async window(name: WindowName): Promise<Page> {
    const page = await this.until(() => this.openWindow(name), `the ${name} window`)
    await page.waitForLoadState()
    return page
  }

  /** The window if it shows its page right now. */
  openWindow(name: WindowName): Page | undefined {
    const all = this.browser?.contexts().flatMap(context => context.pages()) ?? []
    return all.find(page => {
      const { protocol, pathname } = new URL(page.url())
      return protocol === 'http:' && pages[name](pathname)
    })
  }

  desktop(): Promise<DesktopView> {
    return this.ask('look')
  }

  clickTray(): Promise<DesktopView> {
    return this.ask('click-tray')
  }

  /** As a user does it for the main window. */
  switchFullScreen(): Promise<DesktopView> {
    return this.ask('switch-full-screen')
  }

  /** As a log-off does it on Windows. */
  endSession(): Promise<DesktopView> {
    return this.ask('end-session')
  }

  chooseInTray(label: string): Promise<DesktopView> {
    return this.ask('choose', label)
  }

  /** A second start beside the running one, as a click on a link makes it; resolves to its exit code. */
  async startAgain(...args: string[]): Promise<number> {
    const [code] = await once(this.spawn(args), 'exit')
    return code
  }

  /** The program's exit code, once it has ended by itself. */
  async ended(): Promise<number | null> {
    if (this.host.exitCode === null) await once(this.host, 'exit')
    return this.host.exitCode
  }

  async end(): Promise<void> {
    const isRunning = this.host.exitCode === null && this.host.signalCode === null
    const exit = isRunning ? once(this.host, 'exit') : undefined
    try {
      // All processes of its group at once: Chromium's last ones would still write into the folder.
      process.kill(-this.host.pid!, 'SIGKILL')
    } catch {}
    await exit
    await this.browser?.close().catch(() => {})
    if (!this.options.folder) rmSync(this.folder, { recursive: true, force: true, maxRetries: 5 })
    if (this.options.api) rmSync(this.build, { recursive: true, force: true })
  }

  [Symbol.asyncDispose](): Promise<void> {
    return this.end()
  }

  private spawn(args: readonly string[]): ChildProcess {
    const home = path.join(this.folder, 'home')
    mkdirSync(home, { recursive: true })
    const register = path.join(this.build, 'stand-in/register.cjs')
    const main = path.join(this.build, 'host/main.cjs')
    const data = path.join(this.folder, 'data')
    const { display, env } = this.options
    const shown = display ? [] : ['--headless']
    return spawn('node', ['-r', register, main, ...shown, `--user-data-dir=${data}`, ...args], {
      env: {
        ...process.env,
        HOME: home,
        XDG_CONFIG_HOME: '',
        XDG_DATA_HOME: '',
        XDG_CACHE_HOME: '',
        DISPLAY: display,
        ...env,
      },
      stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
      detached: true,
    })
  }

  private ask(what: DesktopRequest['do'], label?: string): Promise<DesktopView> {
    const id = ++this.lastRequest
    return new Promise((resolve, reject) => {
      const answered = (answer: { id: number; view: DesktopView }) => {
        if (answer.id !== id) return
        this.host.off('message', answered)
        resolve(answer.view)
      }
      this.host.on('message', answered)
      const request: DesktopRequest = { id, do: what, label }
      this.host.send(request, error => error && reject(error))
    })
  }

  private async until<T>(look: () => T | undefined | false | '', what: string): Promise<T> {
    const end = Date.now() + patience
    while (Date.now() < end) {
      const found = look()
      if (found) return found
      if (this.host.exitCode !== null)
        throw new Error(`it ended with ${this.host.exitCode} before ${what} was there`)
      await wait(10)
    }
    throw new Error(`${what} did not come. The host's log:\n${this.log}`)
  }
}

/** Addresses are fixed at build time, so this launch gets a copy that has the real ones. */
function buildFor({ api, isPlain, packageType }: LaunchOptions, build: string): string {
  const copy = mkdtempSync(`${build}-`)
  cpSync(build, copy, { recursive: true })
  if (packageType) writeFileSync(path.join(copy, 'stand-in/package-type'), packageType)
  const addresses = Object.entries(api ?? {}) as [ServiceName, string][]
  for (const name of readdirSync(copy, { recursive: true, encoding: 'utf8' })) {
    const file = path.join(copy, name)
    if (isPlain && name.endsWith('.html') && !name.endsWith('-window.html')) {
      writeFileSync(file, '<!doctype html><title>Plain page</title>')
    }
    if (!/\.c?js$/.test(name)) continue
    const text = readFileSync(file, 'utf8')
    if (!text.includes('.placeholder.example')) continue
    const filled = addresses.reduce(
      (text, [service, url]) => text.replaceAll(placeholder(service), url),
      text,
    )
    writeFileSync(file, filled)
  }
  return copy
}
