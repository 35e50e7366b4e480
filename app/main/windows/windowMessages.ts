import { app, BrowserWindow } from 'electron'
import { onMessage, onRequest } from '../messages'
import { releaseChannel } from '../releaseChannel'

export function registerWindowMessages(): void {
  onMessage('window-control', (action, sender) => {
    const window = BrowserWindow.fromWebContents(sender)
    if (action === 'minimize') window?.minimize()
    if (action === 'maximize') {
      if (window?.isMaximized()) window.unmaximize()
      else window?.maximize()
    }
    if (action === 'close') window?.close()
  })

  onRequest('get-app-info', () => ({
    version: app.getVersion(),
    platform: process.platform,
    channel: releaseChannel,
  }))
}
