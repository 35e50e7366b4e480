/**
 * Every address of the program, in one table: the router, the page build and the
 * screenshots read it. `page` names the file in this folder that draws the route.
 */
export type Frame = 'signed-in' | 'plain' | 'window' | 'alone'

interface PageRoute {
  path: string
  page: string
  /**
   * The signed-in frame (sidebar and header), a bare page, or the page of a companion window. The
   * meeting's stands alone: the meeting server's script runs there too, and must find no session.
   */
  frame: Frame
}

const signedIn = (page: string, ...paths: string[]): PageRoute[] =>
  paths.map(path => ({ path, page, frame: 'signed-in' }))

const signUp = (...paths: string[]): PageRoute[] =>
  paths.map(path => ({ path, page: 'sign-up', frame: 'plain' }))

export const routes: readonly PageRoute[] = [
  ...signedIn('inbox', '/inbox'),
  ...signedIn('sms', '/sms'),
  ...signedIn('calls', '/calls'),
  ...signedIn('dialer', '/dialer'),
  ...signedIn('chats', '/chats', '/chats/direct', '/chats/channels', '/chats/departments'),
  ...signedIn('meeting-link', '/meet/:roomId'),
  ...signedIn('contacts', '/contacts'),
  ...signedIn('email', '/email'),
  ...signedIn('calendar', '/calendar'),
  ...signedIn('tasks', '/tasks'),
  ...signedIn('my-tasks', '/tasks/my'),
  ...signedIn('task-permissions', '/tasks/permissions'),
  ...signedIn('notes', '/notes'),
  ...signedIn('notifications', '/notifications'),
  ...signedIn('team', '/team'),
  ...signedIn('analytics', '/analytics'),
  // They have a table of their own, which is too heavy for the sign-in page.
  ...signedIn('settings', '/settings/*'),
  { path: '/login', page: 'login', frame: 'plain' },
  { path: '/login/2fa', page: 'two-factor-sign-in', frame: 'plain' },
  { path: '/buy-number', page: 'buy-number', frame: 'plain' },
  { path: '/buy-number/search', page: 'number-search', frame: 'plain' },
  { path: '/forgot-password', page: 'forgot-password', frame: 'plain' },
  { path: '/reset-password', page: 'reset-password', frame: 'plain' },
  ...signUp(
    '/accept-invite',
    '/register',
    '/register/email',
    '/register/account-type',
    '/register/business-profile',
    '/register/personal-profile',
    '/register/company',
    '/register/address',
    '/register/phone',
    '/register/phone-verification',
    '/register/success',
    '/register/welcome',
  ),
  { path: '/google-callback', page: 'google-callback', frame: 'plain' },
  { path: '/apple-callback', page: 'apple-callback', frame: 'plain' },
  { path: '/settings/email-accounts/oauth-callback', page: 'email-oauth-callback', frame: 'plain' },
  { path: '/call-window', page: 'call-window', frame: 'window' },
  { path: '/sms-window', page: 'sms-window', frame: 'window' },
  { path: '/meet-window', page: 'meet-window', frame: 'alone' },
]

/** The routes with each page of the settings by itself. For the page build and the screenshots. */
export async function allPaths(): Promise<string[]> {
  const { settingsPages } = await import('../../features/settings/settingsPages.ts')
  return routes.flatMap(({ path }) => (path === '/settings/*' ? settingsPages.map(page => page.path) : path))
}

/** Page files beside index.html, one for each route; all addresses of "/meet/:roomId" share "meet.html". */
export async function pageFiles(): Promise<string[]> {
  return (await allPaths()).map(path => `${path.slice(1).replace(/\/:.*/, '')}.html`)
}
