export const SIGN_IN_HISTORY_HREF = '/settings/sign-in-history'

/** Leads to the sign-ins that a filter leaves. */
export function signInHistoryHref(query?: URLSearchParams | { user?: string | number }): string {
  const params =
    query instanceof URLSearchParams || !query?.user
      ? query
      : new URLSearchParams({ user: String(query.user) })
  const text = params instanceof URLSearchParams ? params.toString() : ''
  return text ? `${SIGN_IN_HISTORY_HREF}?${text}` : SIGN_IN_HISTORY_HREF
}
