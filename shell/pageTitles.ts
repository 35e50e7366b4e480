const titles: Record<string, string> = {
  '/inbox': 'Inbox',
  '/sms': 'SMS',
  '/dialer': 'Parallel Dialer',
  '/settings/profile': 'Profile · Settings',
  '/settings/preferences': 'Preferences · Settings',
  '/settings/notifications': 'Notifications · Settings',
  '/settings/members': 'Members · Settings',
  '/settings/departments': 'Departments · Settings',
  '/settings/phone-numbers': 'Phone numbers · Settings',
  '/settings/email-accounts': 'Email accounts · Settings',
  '/settings/email-templates': 'Email templates · Settings',
  '/settings/calendar': 'Calendar accounts · Settings',
  '/settings/apps': 'Apps · Settings',
  '/settings/voice-agents': 'Voice agents · Settings',
  '/settings/devices': 'Desk phones · Settings',
  '/settings/buy-numbers': 'Buy numbers · Settings',
  '/settings/media': 'Media · Settings',
  '/settings/blacklist': 'Blacklist · Settings',
  '/settings/dialer': 'Parallel Dialer · Settings',
  '/settings/network': 'Network · Settings',
  '/settings/about': 'About · Settings',
  '/login': 'Sign in',
  '/register': 'Sign up',
  '/register/account-type': 'Account type',
  '/register/phone-verification': 'Phone verification',
  '/register/personal-profile': 'Personal profile',
  '/register/business-profile': 'Business profile',
  '/register/success': 'All set',
  '/buy-number': 'Buy a number',
  '/buy-number/search': 'Search numbers',
  '/call-window': 'Call',
  '/dialpad-window': 'Dialpad',
  '/sms-window': 'SMS',
  '/meet-window': 'Meet',
}

/** What a page is called; one without a title of its own is named after its address. */
export function baseTitle(path: string): string {
  const words = path.split('/').at(-1)!.split('-')
  return titles[path] ?? words.map(word => word.charAt(0).toUpperCase() + word.slice(1)).join(' ')
}

export function windowTitle(pathname: string, entity?: string | null): string {
  const path = pathname.replace(/\/+$/, '')
  if (!path) return 'Marnu'
  return `${entity ? `${entity} — ` : ''}${baseTitle(path)} · Marnu`
}
