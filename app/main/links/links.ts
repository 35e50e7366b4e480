import { shell } from 'electron'
import { onMessage } from '../messages'

/** What the system may open for a page. It starts a program as gladly as it opens a web page. */
const openable = ['https://', 'http://', 'itms-beta://', 'macappstores://', 'mailto:']

export function isOpenable(url: unknown): url is string {
  return typeof url === 'string' && openable.some(start => url.startsWith(start))
}

export const isWebAddress = (url: string) => /^https?:\/\//i.test(url)

export function openInSystem(url: string): void {
  shell.openExternal(url).catch(error => console.error('Failed to open a link:', error.message))
}

export function registerLinkMessages(): void {
  onMessage('open-external', url => {
    // The page may be showing a stranger's mail.
    if (isOpenable(url)) openInSystem(url)
  })
}
