import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent } from 'electron'
import { Guarded, type Plays } from './guarded'

type Handler = Parameters<IpcMain['handle']>[1]

class StandInIpcMain extends Guarded implements Plays<IpcMain> {
  private readonly handlers = new Map<string, Handler>()

  handle(channel: string, handler: Handler): void {
    if (this.handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`)
    }
    this.handlers.set(channel, handler)
  }

  /** A page's request; rejects with the text that Electron gives the page. */
  async answer(channel: string, event: IpcMainInvokeEvent, payload: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel)
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    return handler(event, ...payload)
  }

  deliver(channel: string, event: IpcMainEvent, payload: unknown[]): void {
    this.emit(channel, event, ...payload)
  }
}

export const ipcMain = new StandInIpcMain()
