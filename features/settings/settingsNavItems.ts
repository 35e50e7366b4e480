import type { LucideIcon } from 'lucide-react'
import { useEffect, useState } from 'react'
import { isAdministrator } from '@/core/services/records'
import { backendClient } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { APPS_HREF, appForSettingsPath } from './apps/appCatalog'
import { settingsPages } from './settingsPages'

export interface SettingsNavItem {
  label: string
  href: string
  icon: LucideIcon
  adminOnly?: boolean
}

const SECURITY_HREF = '/settings/security'

const itemsOf = (group: 'company' | 'account'): SettingsNavItem[] =>
  settingsPages.flatMap(({ path, menu }) => (menu?.group === group ? [{ ...menu, href: path }] : []))
const company = itemsOf('company')
const account = itemsOf('account')

/** The settings pages that the signed-in user is offered. */
export function useSettingsNavItems() {
  const isAdmin = useAuthStore(s => isAdministrator(s.user))
  const hasSecurity = useSecurityPageOffered()
  return {
    workspaceItems: company.filter(item => isAdmin || !item.adminOnly),
    accountItems: account.filter(item => hasSecurity || item.href !== SECURITY_HREF),
  }
}

/** Every app and every app's settings tab belongs to "Apps". */
export function isSettingsItemActive(href: string, path: string): boolean {
  if (href === APPS_HREF) return path === APPS_HREF || appForSettingsPath(path) !== undefined
  return path === href
}

const offeredTo = new Map<string, Promise<boolean>>()

/** Is there a second factor or a sign-in history to manage? Once known, no user is asked about again. */
function useSecurityPageOffered(): boolean {
  const userUuid = useAuthStore(s => (s.sessionReady ? s.user?.uuid : undefined))
  const [offered, setOffered] = useState<{ userUuid: string; answer: boolean }>()
  useEffect(() => {
    if (!userUuid) return
    let current = true
    const asked = offeredTo.get(userUuid) ?? askSecurityPageOffered()
    offeredTo.set(userUuid, asked)
    asked.then(
      answer => current && setOffered({ userUuid, answer }),
      // Not known yet: whoever wants to know next asks again.
      () => offeredTo.delete(userUuid),
    )
    return () => {
      current = false
    }
  }, [userUuid])
  return offered?.userUuid === userUuid && offered?.answer === true
}

/** Fails as long as a request that failed could have said yes. */
async function askSecurityPageOffered(): Promise<boolean> {
  const ask = async (path: string) => (await backendClient.get<Record<string, unknown>>(path)).data ?? {}
  const answers = await Promise.allSettled([
    ask('/api/me/2fa').then(({ policy }) => typeof policy === 'string' && policy !== 'off'),
    ask('/api/me/login_history_settings').then(({ effectiveEnabled }) => effectiveEnabled === true),
  ])
  if (answers.some(answer => answer.status === 'fulfilled' && answer.value)) return true
  for (const answer of answers) if (answer.status === 'rejected') throw answer.reason
  return false
}
