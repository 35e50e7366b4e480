import type { Cookie, Cookies, CookiesSetDetails } from 'electron'
import { engine } from './app'
import { Guarded, type Plays } from './guarded'
import { webRequest } from './network'
import { requireReady } from './readiness'

const sameSite = { no_restriction: 'None', lax: 'Lax', strict: 'Strict', unspecified: undefined } as const

class StandInCookies extends Guarded implements Plays<Cookies> {
  async set(details: CookiesSetDetails): Promise<void> {
    const { url, name = '', value = '', domain, path, secure, httpOnly, expirationDate } = details
    const cookie = { url, name, value, domain, path, secure, httpOnly, expires: expirationDate }
    const { browser } = await engine
    const site = sameSite[details.sameSite ?? 'unspecified']
    await browser.send('Storage.setCookies', { cookies: [{ ...cookie, sameSite: site }] })
  }

  /** Set again as long expired: deleting by address would leave the cookies of a whole domain. */
  async remove(url: string, name: string): Promise<void> {
    const { browser } = await engine
    const { cookies } = await browser.send('Storage.getCookies')
    const host = new URL(url).hostname
    const expired = cookies
      .filter(cookie => cookie.name === name && belongs(cookie, host))
      .map(({ name, domain, path, secure, httpOnly, sameSite }) => {
        return { name, value: '', domain, path, secure, httpOnly, sameSite, expires: 1 }
      })
    if (expired.length > 0) await browser.send('Storage.setCookies', { cookies: expired })
  }
}

function belongs({ domain = '' }: Pick<Cookie, 'domain'>, host: string): boolean {
  return domain.startsWith('.') ? `.${host}`.endsWith(domain) : domain === host
}

const onlySession = {
  webRequest,
  cookies: new StandInCookies(),
  /** Each start makes a new one, without what an older version left. */
  async clearCache(): Promise<void> {},
  // Chromium grants what it was started with, and asks nobody.
  setPermissionRequestHandler(): void {},
  setPermissionCheckHandler(): void {},
  // It also has a choice of screens of its own.
  setDisplayMediaRequestHandler(): void {},
}

/** There is one session; the updater asks for its own only to keep out of the pages' cache. */
export const session = {
  get defaultSession() {
    requireReady('session')
    return onlySession
  },
  fromPartition: () => session.defaultSession,
}
