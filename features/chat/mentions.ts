import { excerpt } from '@/core/text/excerpt'
import { htmlToPlainText, userDisplayName } from '@/core/text/text'
import { isSystemUserId, SYSTEM_USER_NAME, type UsersByUuid } from '@/features/directory/usersStore'

/** A message names a colleague as "@" and the uuid: whoever reads it is shown the name. */
export const mentionPattern = /@([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})/gi

export function mentionedName(uuid: string, usersByUuid: UsersByUuid): string {
  const id = uuid.toLowerCase()
  if (isSystemUserId(id)) return SYSTEM_USER_NAME
  return userDisplayName(usersByUuid[id] ?? usersByUuid[uuid]) || uuid
}

/** For plain text: previews, quotes, notices. */
export function nameMentions(text: string, usersByUuid: UsersByUuid): string {
  return text.replace(mentionPattern, (_, uuid: string) => `@${mentionedName(uuid, usersByUuid)}`)
}

/** What a message says, for a line or two of plain text. */
export const messageText = (html: string | null | undefined, usersByUuid: UsersByUuid) =>
  excerpt(nameMentions(htmlToPlainText(html), usersByUuid))
