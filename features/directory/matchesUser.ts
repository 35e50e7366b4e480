import type { User } from '@/core/services/records'

/** Whether a search means this colleague: by a part of the name or the e-mail address. */
export function matchesUser(user: Pick<User, 'firstName' | 'lastName' | 'email'>, search: string): boolean {
  const wanted = search.trim().toLowerCase()
  const name = `${user.firstName ?? ''} ${user.lastName ?? ''}`
  return [name, user.email].some(text => text?.toLowerCase().includes(wanted))
}
