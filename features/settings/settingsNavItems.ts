import {
  AppWindow,
  Bell,
  Building2,
  FileCheck,
  Headphones,
  History,
  Info,
  Lock,
  type LucideIcon,
  Network,
  Phone,
  PhoneOff,
  Settings,
  ShoppingCart,
  SlidersHorizontal,
  User,
  Users,
} from 'lucide-react'
import { useEffect, useState } from 'react'
import { isAdministrator } from '@/core/services/records'
import { backendClient } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { APPS_HREF, appForSettingsPath } from './appCatalog'

export interface SettingsNavItem {
  label: string
  href: string
  icon: LucideIcon
  adminOnly?: boolean
}

export const SIGN_IN_HISTORY_HREF = '/settings/sign-in-history'
const SECURITY_HREF = '/settings/security'

const workspace: readonly SettingsNavItem[] = [
  { label: 'General', href: '/settings', icon: Settings },
  { label: 'Apps', href: APPS_HREF, icon: AppWindow },
  { label: 'Members', href: '/settings/members', icon: Users, adminOnly: true },
  { label: 'Departments', href: '/settings/departments', icon: Building2, adminOnly: true },
  { label: 'Sign-in History', href: SIGN_IN_HISTORY_HREF, icon: History, adminOnly: true },
  { label: 'Phone Numbers', href: '/settings/phone-numbers', icon: Phone },
  { label: 'Buy Numbers', href: '/settings/buy-numbers', icon: ShoppingCart, adminOnly: true },
  { label: '10DLC', href: '/settings/10dlc', icon: FileCheck, adminOnly: true },
  { label: 'Blacklist', href: '/settings/blacklist', icon: PhoneOff },
]

const account: readonly SettingsNavItem[] = [
  { label: 'Profile', href: '/settings/profile', icon: User },
  { label: 'Security', href: SECURITY_HREF, icon: Lock },
  { label: 'Preferences', href: '/settings/preferences', icon: SlidersHorizontal },
  { label: 'Media Settings', href: '/settings/media', icon: Headphones },
  { label: 'Notification', href: '/settings/notifications', icon: Bell },
  { label: 'Network', href: '/settings/network', icon: Network },
  { label: 'About', href: '/settings/about', icon: Info },
]

/** The settings pages that the signed-in user is offered. */
export function useSettingsNavItems() {
  const isAdmin = useAuthStore(s => isAdministrator(s.user))
  const hasSecurity = useSecurityPageOffered()
  return {
    workspaceItems: workspace.filter(item => isAdmin || !item.adminOnly),
    accountItems: account.filter(item => hasSecurity || item.href !== SECURITY_HREF),
  }
}

/** Every app and every app's settings tab belongs to "Apps". */
export function isSettingsItemActive(href: string, path: string): boolean {
  if (href === APPS_HREF) return path === APPS_HREF || appForSettingsPath(path) !== undefined
  return path === href
}

export function signInHistoryHref(query?: URLSearchParams | { user?: string | number }): string {
  const params =
    query instanceof URLSearchParams || !query?.user
      ? query
      : new URLSearchParams({ user: String(query.user) })
  const text = params instanceof URLSearchParams ? params.toString() : ''
  return text ? `${SIGN_IN_HISTORY_HREF}?${text}` : SIGN_IN_HISTORY_HREF
}

const offeredTo = new Map<string, Promise<boolean>>()

/** Asked once for each user: is there a second factor or a sign-in history to manage? */
function useSecurityPageOffered(): boolean {
  const userUuid = useAuthStore(s => (s.sessionReady ? s.user?.uuid : undefined))
  const [offered, setOffered] = useState<{ userUuid: string; answer: boolean }>()
  useEffect(() => {
    if (!userUuid) return
    let current = true
    const asked = offeredTo.get(userUuid) ?? askSecurityPageOffered()
    offeredTo.set(userUuid, asked)
    void asked.then(answer => current && setOffered({ userUuid, answer }))
    return () => {
      current = false
    }
  }, [userUuid])
  return offered?.userUuid === userUuid && offered?.answer === true
}

async function askSecurityPageOffered(): Promise<boolean> {
  const ask = async (path: string, says: (answer: Record<string, unknown>) => boolean) => {
    try {
      return says((await backendClient.get(path)).data ?? {})
    } catch {
      return false
    }
  }
  const answers = await Promise.all([
    ask('/api/me/2fa', answer => typeof answer.policy === 'string' && answer.policy !== 'off'),
    ask('/api/me/login_history_settings', answer => answer.effectiveEnabled === true),
  ])
  return answers.includes(true)
}
