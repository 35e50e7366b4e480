import { EventEmitter } from 'node:events'

/** Electron's module, as far as the host uses it. */
export { app } from './app'
export { BrowserWindow } from './browserWindow'
export { desktopCapturer, powerSaveBlocker, screen, shell } from './desktop'
export { ipcMain } from './ipc'
export { Menu } from './menu'
export { nativeImage } from './nativeImage'
export { net } from './net'
export { protocol } from './network'
export { safeStorage } from './safeStorage'
export { session } from './session'
export { Tray } from './tray'
/** The updater tells it what it does itself on Linux. */
export const autoUpdater = new EventEmitter()
