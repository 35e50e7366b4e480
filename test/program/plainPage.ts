import type { Page } from 'playwright-core'
import type { LaunchOptions, Program } from './launch'
import { launch } from './launch'

interface PlainProgram extends AsyncDisposable {
  program: Program
  page: Page
}

/** Where `program.desktop()` lists the main window of such a program. */
export const plainWindow = 'app://local/index.html'

/**
 * The program with nothing of its own in the main window: a page with the desktop
 * bridge, where a test says what the program's pages would say to the host.
 */
export async function launchPlain(options: LaunchOptions = {}): Promise<PlainProgram> {
  const program = await launch({ api: {}, isPlain: true, ...options })
  try {
    return { program, page: await program.window('main'), [Symbol.asyncDispose]: () => program.end() }
  } catch (error) {
    await program.end()
    throw error
  }
}

/** From now on the page keeps what the host sends it under this name, for `heard`. */
export async function listen(page: Page, ...messages: string[]): Promise<void> {
  await page.evaluate(messages => {
    const heard: unknown[] = []
    Object.assign(window, { heard })
    for (const message of messages) {
      window.desktopBridge!.on(message as 'dial-number', payload => heard.push([message, payload]))
    }
  }, messages)
}

/** What the host sent since `listen`. */
export function heard(page: Page): Promise<[message: string, payload: unknown][]> {
  return page.evaluate(() => (window as unknown as { heard: [string, unknown][] }).heard)
}
