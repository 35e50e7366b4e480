import type { Notification } from './notificationRecords'

interface BannerAction {
  target: string
  /** A screen of the program; anything else opens outside. */
  isRoute: boolean
  label: string
}

/** Where the button of a banner leads; null for an address that nobody should be led to. */
export function bannerAction({
  actionUrl,
  actionLabel,
}: Pick<Notification, 'actionUrl' | 'actionLabel'>): BannerAction | null {
  const target = actionUrl ?? ''
  // "//host" and "/\host" are addresses of other sites.
  const isRoute = /^\/(?![/\\])/.test(target)
  if (!isRoute && !/^https?:$/.test(URL.parse(target)?.protocol ?? '')) return null
  return { target, isRoute, label: actionLabel?.trim() || 'Open' }
}
