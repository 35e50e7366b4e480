import path from 'node:path'
import { app } from 'electron'

// Beside the folder of the built host lies that of the pages.
export const pagesFolder = path.join(__dirname, '../pages')
export const bridgeScript = path.join(__dirname, 'preload.cjs')
export const meetingBridgeScript = path.join(__dirname, 'meeting-preload.cjs')

export function resourceFile(name: string): string {
  return path.join(app.getAppPath(), 'resources', name)
}
