import { remember } from '@/core/session/remember'
import { inboxApi } from './emailClient'
import { useEmailUnreadStore } from './emailUnreadStore'

/** Stands for all mailboxes together. */
const ALL = null

/** The last question about each count. An answer to an earlier one may be older than what is shown. */
const asked = new Map<string | null, symbol>()

async function read(accountId: string | null): Promise<void> {
  const isCurrent = remember()
  const mine = Symbol()
  asked.set(accountId, mine)
  try {
    const count = await inboxApi.getUnreadCount(accountId)
    if (isCurrent() && asked.get(accountId) === mine) show(accountId, () => count)
  } catch {
    // The next change asks again.
  }
}

function show(accountId: string | null, change: (count: number) => number): void {
  useEmailUnreadStore.setState(({ total, byAccount }) =>
    accountId === ALL
      ? { total: change(total) }
      : { byAccount: { ...byAccount, [accountId]: change(byAccount[accountId] ?? 0) } },
  )
}

/** Reads the number of all mailboxes, and those of the mailboxes that are counted one by one. */
export async function fetchUnreadCount(): Promise<void> {
  await Promise.all([ALL, ...Object.keys(useEmailUnreadStore.getState().byAccount)].map(read))
}

/** Counts these mailboxes one by one from now on. */
export async function fetchUnreadByAccount(accountIds: readonly string[]): Promise<void> {
  await Promise.all(accountIds.map(read))
}

/** Shows at once what the user has changed; the service counts anew afterwards. */
export function countUnread(accountId: string, more: number): void {
  for (const id of [ALL, accountId]) {
    asked.delete(id)
    show(id, count => Math.max(0, count + more))
  }
}
