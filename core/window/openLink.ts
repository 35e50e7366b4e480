import { bridge } from '../desktop/bridge'

/** Opens an address outside the program; in a browser only what a browser should open. */
export function openLink(url: string): void {
  if (bridge) bridge.openExternal(url)
  else if (/^(https?:\/\/|mailto:)/i.test(url)) window.open(url, '_blank', 'noopener,noreferrer')
}
