/** What the rules read of a mail account. */
export interface MailAccountAccess {
  /** "read" for a share that may not be written from. */
  permission?: string | null
  /** "granted" for a mailbox that another user shares with this one. */
  accessKind?: string | null
  isShared?: boolean
  sharedWithCount?: number
}

type Account = MailAccountAccess | null | undefined

export function accountCanSend(account: Account): boolean {
  return account?.permission !== 'read'
}

export const accountCanTrashEmails = accountCanSend

export function accountIsGranted(account: Account): boolean {
  return account?.accessKind === 'granted'
}

export function accountCanDelete(account: Account): boolean {
  return !accountIsGranted(account)
}

export function accountIsShared(account: Account): boolean {
  return account?.isShared === true || accountIsGranted(account) || (account?.sharedWithCount ?? 0) > 0
}

/** The user's own accounts. */
export function connectedAccounts<A extends MailAccountAccess>(accounts: readonly A[]): A[] {
  return accounts.filter(account => !accountIsGranted(account))
}

export function sendableAccounts<A extends MailAccountAccess>(accounts: readonly A[]): A[] {
  return accounts.filter(accountCanSend)
}

/** What a share allows, in words. */
export function permissionLabel(permission: string | null | undefined): string {
  return permission === 'send' ? 'Read & send' : 'Read'
}
