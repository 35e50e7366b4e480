import { app, type WebContents } from 'electron'
import { isProtectedAttachmentUrl } from '../files/chatMedia'
import { isWebAddress, openInSystem } from '../links/links'
import { isAppAddress } from './pageAddress'

/**
 * Every page receives the desktop bridge, so no window may ever show a page from
 * elsewhere. Frames inside a page get no bridge and go where they like.
 */
export function guardNavigation(): void {
  app.on('web-contents-created', (_event, contents) => {
    contents.on('will-navigate', keepOwnPages)
    contents.on('will-redirect', keepOwnPages)
    contents.setWindowOpenHandler(({ url }) => {
      openOutside(contents, url)
      return { action: 'deny' }
    })
  })
}

function keepOwnPages(navigation: { url: string; isMainFrame: boolean; preventDefault(): void }): void {
  if (!navigation.isMainFrame || isAppAddress(navigation.url)) return
  navigation.preventDefault()
  if (isWebAddress(navigation.url)) openInSystem(navigation.url)
}

function openOutside(contents: WebContents, url: string): void {
  // The system's browser would ask for an authorisation that only this program can add.
  if (isProtectedAttachmentUrl(url)) contents.downloadURL(url)
  else if (isWebAddress(url)) openInSystem(url)
}
