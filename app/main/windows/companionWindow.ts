import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron'
import { pagePreferences } from './mainWindow'
import { pageAddress } from './pageAddress'

/** A small frameless window above all others, still hidden. */
export function createSmallWindow(options: BrowserWindowConstructorOptions): BrowserWindow {
  return new BrowserWindow({
    show: false,
    frame: false,
    transparent: true,
    resizable: false,
    alwaysOnTop: true,
    // Windows draws a thin resize border otherwise.
    thickFrame: false,
    webPreferences: pagePreferences,
    ...options,
  })
}

/** Shows a window above everything, other programs' full-screen windows included, and leaves the focus alone. */
export function showOnTop(window: BrowserWindow): void {
  window.showInactive()
  // At every show: X11 keeps this only for a window that is already shown.
  window.setAlwaysOnTop(true, 'screen-saver')
  window.moveTop()
}

/** Answers whether the page is there. A load cut off by another one, or by the window's end, is no failure. */
export async function loadPage(window: BrowserWindow, page: string, name: string): Promise<boolean> {
  try {
    await window.loadURL(pageAddress(page))
    return true
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException
    if (code !== 'ERR_ABORTED' && !window.isDestroyed()) console.error(`Failed to load ${name}:`, message)
    return false
  }
}
