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
import type { ComponentType } from 'react'
import { APP_CATALOG, APPS_HREF, appAboutHref } from './apps/appCatalog.ts'

interface SettingsPage {
  path: string
  /** The window's title, before "· Settings"; a page without one is named after its address. */
  title?: string
  /** Its place in the menus, which show the entries in the order of this table. */
  menu?: { group: 'company' | 'account'; label: string; icon: LucideIcon; adminOnly?: boolean }
  load?: () => Promise<{ default: ComponentType }>
  /** Its turn when code is fetched ahead of use; without one it is fetched when first opened. */
  ahead?: number
  /** A page that holds a device goes as soon as another one shows. The others stay, with what was typed. */
  isUnkept?: boolean
}

/**
 * Every page below /settings. Routes, menus, titles and fetching ahead all come from here.
 * Plain Node reads this table too, for the routes: name a file's ending, and import pages inside `load`.
 */
export const settingsPages: readonly SettingsPage[] = [
  {
    path: '/settings',
    menu: { group: 'company', label: 'General', icon: Settings },
    load: () => import('./GeneralSettingsPage'),
  },
  {
    path: APPS_HREF,
    title: 'Apps',
    menu: { group: 'company', label: 'Apps', icon: AppWindow },
    load: () => import('./apps/AppsCatalogPage'),
    ahead: 1,
  },
  {
    path: '/settings/members',
    title: 'Members',
    menu: { group: 'company', label: 'Members', icon: Users, adminOnly: true },
    load: () => import('@/features/directory/settings/members/MembersSettingsPage'),
    ahead: 2,
  },
  {
    path: '/settings/departments',
    title: 'Departments',
    menu: { group: 'company', label: 'Departments', icon: Building2, adminOnly: true },
    load: () => import('@/features/directory/settings/departments/DepartmentsSettingsPage'),
    ahead: 6,
  },
  {
    path: '/settings/sign-in-history',
    menu: { group: 'company', label: 'Sign-in History', icon: History, adminOnly: true },
    load: () => import('@/features/sign-in/settings/SignInHistoryPage'),
  },
  {
    path: '/settings/phone-numbers',
    title: 'Phone numbers',
    menu: { group: 'company', label: 'Phone Numbers', icon: Phone },
    load: () => import('@/features/numbers/settings/phone-numbers/PhoneNumbersPage'),
    ahead: 3,
  },
  {
    path: '/settings/buy-numbers',
    title: 'Buy numbers',
    menu: { group: 'company', label: 'Buy Numbers', icon: ShoppingCart, adminOnly: true },
    load: () => import('@/features/numbers/settings/BuyNumbersPage'),
    ahead: 8,
  },
  {
    path: '/settings/10dlc',
    menu: { group: 'company', label: '10DLC', icon: FileCheck, adminOnly: true },
    load: () => import('@/features/numbers/settings/ten-dlc/TenDlcPage'),
    ahead: 9,
  },
  {
    path: '/settings/blacklist',
    title: 'Blacklist',
    menu: { group: 'company', label: 'Blacklist', icon: PhoneOff },
    load: () => import('@/features/numbers/settings/BlacklistSettingsPage'),
    ahead: 10,
  },

  {
    path: '/settings/voice-agents',
    title: 'Voice agents',
    load: () => import('@/features/voice-agents/settings/VoiceAgentsSettingsPage'),
    ahead: 4,
  },
  {
    path: '/settings/devices',
    title: 'Desk phones',
    load: () => import('@/features/devices/settings/DeskPhonesSettingsPage'),
    ahead: 5,
  },
  {
    path: '/settings/calendar',
    title: 'Calendar accounts',
    load: () => import('@/features/calendar/settings/CalendarAccountsSettingsPage'),
    ahead: 7,
  },
  {
    path: '/settings/email-accounts',
    title: 'Email accounts',
    load: () => import('@/features/email/settings/EmailAccountsSettingsPage'),
    ahead: 11,
  },
  {
    path: '/settings/email-templates',
    title: 'Email templates',
    load: () => import('@/features/email/settings/templates/EmailTemplatesPage'),
    ahead: 12,
  },
  {
    path: '/settings/dialer',
    title: 'Parallel Dialer',
    load: () => import('@/features/dialer/settings/DialerSettingsPage'),
  },
  ...APP_CATALOG.map(({ id }) => ({
    path: appAboutHref(id),
    load: async () => {
      const { AppDetailPage } = await import('./apps/AppDetailPage')
      return { default: () => AppDetailPage({ appId: id }) }
    },
  })),

  {
    path: '/settings/profile',
    title: 'Profile',
    menu: { group: 'account', label: 'Profile', icon: User },
    load: () => import('./profile/ProfileSettingsPage'),
    ahead: 13,
  },
  {
    path: '/settings/security',
    menu: { group: 'account', label: 'Security', icon: Lock },
    load: () => import('@/features/sign-in/settings/SecuritySettingsPanel'),
    ahead: 14,
  },
  {
    path: '/settings/preferences',
    title: 'Preferences',
    menu: { group: 'account', label: 'Preferences', icon: SlidersHorizontal },
    load: () => import('./PreferencesSettingsPage'),
    ahead: 15,
  },
  {
    path: '/settings/media',
    title: 'Media',
    menu: { group: 'account', label: 'Media Settings', icon: Headphones },
    load: () => import('./media/MediaSettingsPage'),
    ahead: 16,
    isUnkept: true,
  },
  {
    path: '/settings/notifications',
    title: 'Notifications',
    menu: { group: 'account', label: 'Notification', icon: Bell },
    load: () => import('@/features/notifications/settings/NotificationSettingsPanel'),
    ahead: 17,
  },
  {
    path: '/settings/network',
    title: 'Network',
    menu: { group: 'account', label: 'Network', icon: Network },
    load: () => import('@/features/softphone/settings/NetworkSettingsPage'),
    ahead: 18,
  },
  {
    path: '/settings/about',
    title: 'About',
    menu: { group: 'account', label: 'About', icon: Info },
    load: () => import('./about/AboutSettingsPage'),
    ahead: 19,
  },
]
