const titles: Record<string, string> = {
  '/inbox': 'Inbox',
  '/sms': 'SMS',
  '/dialer': 'Parallel Dialer',
  '/login': 'Sign in',
  '/login/2fa': 'Two-factor sign-in',
  '/google-callback': 'Sign in',
  '/apple-callback': 'Sign in',
  '/settings/email-accounts/oauth-callback': 'Mailbox sign-in',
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

/** `title` names the page better than its address does. */
export function windowTitle(pathname: string, entity?: string | null, title?: string): string {
  const path = pathname.replace(/\/+$/, '')
  if (!path) return 'Marnu'
  return `${entity ? `${entity} — ` : ''}${title ?? baseTitle(path)} · Marnu`
}
