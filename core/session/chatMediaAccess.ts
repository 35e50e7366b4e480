import { config } from '../config'
import { bridge } from '../desktop/bridge'
import { isCompanionWindow } from '../desktop/companionWindow'

/** Lets the chat's pictures and files load, or no longer: the page's own elements ask for them without a token. */
export function syncChatAuthCookie(shortToken: string | null): void {
  if (isCompanionWindow) return
  if (bridge) {
    const told = shortToken
      ? bridge.invoke('set-chat-media-token', shortToken)
      : bridge.invoke('clear-chat-media-token')
    told.catch(() => {})
    return
  }
  const domain = sharedDomain(config.api.chatApiUrl, globalThis.location?.hostname ?? '')
  if (!domain) return
  const end = shortToken ? '' : '; expires=Thu, 01 Jan 1970 00:00:00 GMT'
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store refuses a domain that begins with a point
  document.cookie = `access_token=${shortToken ?? ''}; domain=${domain}; path=/; secure; samesite=none${end}`
}

/** The parent domain of an address and this page, such as ".example.com"; null when they share no site. */
export function sharedDomain(address: string, pageHost: string): string | null {
  if (!URL.canParse(address)) return null
  const theirs = new URL(address).hostname.split('.').reverse()
  const ours = pageHost.split('.').reverse()
  const end = theirs.findIndex((label, i) => label !== ours[i])
  const shared = end < 0 ? theirs : theirs.slice(0, end)
  return shared.length < 2 ? null : `.${shared.reverse().join('.')}`
}
