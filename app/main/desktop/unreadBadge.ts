import { app, type NativeImage, nativeImage } from 'electron'
import { onMessage } from '../messages'
import { appId, linksEntry, menuEntry } from '../names.mjs'
import { isDebianPackage } from '../runMode'
import { getMainWindow, isMainPage } from '../windows/mainWindow'
import { setTrayUnread } from './tray'

const BADGE_OVERLAY_PREFIX = 'data:image/png;base64,'
const BADGE_OVERLAY_MAX_LENGTH = 20_000

let unreadBadgeCount = 0

export function registerUnreadBadge(): void {
  // The name of the program's windows as well: the dock shows the count on the entry that they belong to.
  if (process.platform === 'linux') app.setDesktopName(isDebianPackage() ? menuEntry : linksEntry)
  // Under another one the program would get a second button in the taskbar, beside that of its pinned shortcut.
  if (process.platform === 'win32') app.setAppUserModelId(appId)

  onMessage('unread-badge', (badge, sender) => {
    const { count, overlayDataUrl } = (badge ?? {}) as Record<string, unknown>
    if (!isMainPage(sender) || !isCount(count)) return
    const rose = count > unreadBadgeCount
    unreadBadgeCount = count
    if (process.platform === 'win32') showOnTaskbar(count, overlayDataUrl, rose)
    else app.setBadgeCount(count)
    setTrayUnread(count > 0)
  })
}

function isCount(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0
}

function showOnTaskbar(count: number, overlayDataUrl: unknown, rose: boolean): void {
  const window = getMainWindow()!
  window.setOverlayIcon(count > 0 ? readOverlay(overlayDataUrl) : null, count > 0 ? `${count} unread` : '')
  if (rose && !window.isFocused()) window.flashFrame(true)
}

function readOverlay(dataUrl: unknown): NativeImage | null {
  if (typeof dataUrl !== 'string' || !dataUrl.startsWith(BADGE_OVERLAY_PREFIX)) return null
  if (dataUrl.length > BADGE_OVERLAY_MAX_LENGTH) return null
  const image = nativeImage.createFromDataURL(dataUrl)
  return image.isEmpty() ? null : image
}
