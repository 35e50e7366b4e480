import { settingsPages } from '../../features/settings/settingsPages.ts'

/**
 * Every address of the program, in one table: the router, the page build and the
 * screenshots read it. `page` names the file in this folder that draws the route.
 */
export type Frame = 'signed-in' | 'plain' | 'window' | 'alone'

export interface PageRoute {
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
  ...signedIn('task-permissions', '/tasks/permissions'),
  ...signedIn('notes', '/notes'),
  ...signedIn('notifications', '/notifications'),
  ...signedIn('team', '/team'),
  ...signedIn('analytics', '/analytics'),
  ...signedIn('settings', ...settingsPages.map(page => page.path)),
  { path: '/login', page: 'login', frame: 'plain' },
  { path: '/settings/email-accounts/oauth-callback', page: 'email-oauth-callback', frame: 'plain' },
  { path: '/call-window', page: 'call-window', frame: 'window' },
  { path: '/sms-window', page: 'sms-window', frame: 'window' },
  { path: '/meet-window', page: 'meet-window', frame: 'alone' },
]

/** Page files beside index.html, one for each route; all addresses of "/meet/:roomId" share "meet.html". */
export function pageFiles(): string[] {
  return routes.map(route => `${route.path.slice(1).replace(/\/:.*/, '')}.html`)
}
