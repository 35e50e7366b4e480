import type { EmailAccount, ListedFolder, MailboxTag } from './emailRecords'
import type { MailboxTab } from './emailUiStore'

// The views of the e-mail page, and the provider's labels that stand behind some of them.

/** All but the sent mail. */
export const isInboundTab = (tab: MailboxTab) => tab !== 'sent'

const folders: Partial<Record<MailboxTab, ListedFolder>> = {
  archive: 'ARCHIVE',
  trash: 'TRASH',
  spam: 'SPAM',
  sent: 'INBOX',
}

/** A tag is looked for in every folder, but in those that are a view of their own. */
export function folderForTab(tab: MailboxTab, hasTags: boolean): ListedFolder {
  if (folders[tab]) return folders[tab]
  if (tab === 'drafts' && !hasTags) return 'DRAFT'
  return hasTags || tab in labelNames || tab === 'all' ? 'ALL' : 'INBOX'
}

const titles: Record<MailboxTab, string> = {
  inbox: 'Inbox',
  sent: 'Sent',
  archive: 'Archive',
  trash: 'Trash',
  spam: 'Spam',
  starred: 'Starred',
  snoozed: 'Snoozed',
  drafts: 'Drafts',
  important: 'Important',
  scheduled: 'Scheduled',
  all: 'All Mail',
}

/** What a list is called: by its tags where it has some. */
export const mailboxContextLabel = (tab: MailboxTab, tagNames = '') =>
  tagNames || (titles[tab] ?? titles.inbox)

/** What providers call the labels behind these views. */
const labelNames: Partial<Record<MailboxTab, readonly string[]>> = {
  starred: ['STARRED'],
  snoozed: ['SNOOZED'],
  drafts: ['DRAFT', 'DRAFTS'],
  important: ['IMPORTANT'],
  scheduled: ['SCHEDULED'],
}

/** Without such a label there is no such mail; drafts also have a folder. */
export const needsLabel = (tab: MailboxTab) => tab in labelNames && tab !== 'drafts'

const normalized = (name: string | null | undefined) => (name ?? '').trim().toUpperCase().replace(/\s+/g, '_')

const isCalled = (tag: MailboxTag, names: readonly string[]) =>
  tag.type === 'system' &&
  names.some(name => [tag.providerSpecificId, tag.name].some(own => normalized(own) === name))

/** The labels behind a view: each mailbox has its own. */
export function labelIdsForTab(tab: MailboxTab, tags: readonly MailboxTag[]): string[] {
  const names = labelNames[tab] ?? []
  return tags.filter(tag => isCalled(tag, names)).map(({ id }) => id)
}

export function tagIdsForTab(
  tab: MailboxTab,
  tags: readonly MailboxTag[],
  selected: readonly string[],
): readonly string[] {
  return selected.length > 0 ? selected : labelIdsForTab(tab, tags)
}

export function threadHasAnyTag(tagIds: readonly string[], tags: readonly MailboxTag[] = []): boolean {
  return tagIds.length === 0 || tags.some(({ id }) => tagIds.includes(id))
}

/** A second click takes the choice back. */
export function selectExclusiveUserTag(selected: readonly string[], tagId: string): string[] {
  return selected.length === 1 && selected[0] === tagId ? [] : [tagId]
}

/** The same for a category, which may be a label in each mailbox. */
export function selectExclusiveCategory(
  selected: readonly string[],
  allCategoryIds: readonly string[],
  ids: readonly string[],
): readonly string[] {
  const chosen = selected.filter(id => allCategoryIds.includes(id))
  return chosen.length === ids.length && ids.every(id => chosen.includes(id)) ? [] : ids
}

/** Names the mailbox too where those of several stand side by side. */
export function labelDisplayName(
  tag: MailboxTag,
  accounts: readonly EmailAccount[],
  showMailbox: boolean,
): string {
  const account = showMailbox && accounts.find(({ mailboxId }) => mailboxId === tag.mailboxId)
  return account ? `${tag.name} · ${account.emailAddress}` : tag.name
}

const categories = ['PURCHASES', 'SOCIAL', 'UPDATES', 'FORUMS', 'PROMOTIONS']
const PREFIX = 'CATEGORY_'

const capitalized = (word: string) => word.charAt(0) + word.slice(1).toLowerCase()

/** The categories that the provider sorts mail into: one folder for the labels of all mailboxes. */
export function gmailCategoryFolders(tags: readonly MailboxTag[]) {
  const folders = new Map(categories.map(name => [PREFIX + name, [] as string[]]))
  for (const tag of tags) {
    const known = categories.find(name => isCalled(tag, [name, PREFIX + name]))
    const key = known ? PREFIX + known : normalized(tag.providerSpecificId || tag.name)
    if (tag.type !== 'system' || !key.startsWith(PREFIX) || key === 'CATEGORY_PERSONAL') continue
    const ids = folders.get(key) ?? []
    if (!ids.includes(tag.id)) folders.set(key, [...ids, tag.id])
  }
  return [...folders]
    .filter(([, ids]) => ids.length > 0)
    .map(([key, ids]) => ({
      /** The name behind it, such as "CATEGORY_SOCIAL". */
      key,
      ids,
      label: key.slice(PREFIX.length).split('_').filter(Boolean).map(capitalized).join(' '),
    }))
}
