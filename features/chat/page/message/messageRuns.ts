import type { ChatMessage } from '../../chatRecords'
import { parseMeetMessage } from '../../meetMessage'
import { dayOf } from './messageTimes'

const RUN_TIME = 5 * 60_000

/** Whether a message goes on where the one above it has stopped: the same person, minutes later. */
export function continuesRun(above: ChatMessage | undefined, message: ChatMessage | undefined): boolean {
  if (!above?.createdAt || !message?.createdAt || above.userId !== message.userId) return false
  if (parseMeetMessage(above.message) || parseMeetMessage(message.message)) return false
  if (dayOf(above.createdAt) !== dayOf(message.createdAt)) return false
  return Date.parse(message.createdAt) - Date.parse(above.createdAt) < RUN_TIME
}

/** Who has reacted with what, in the order in which each emoji came first. */
export function groupReactions(reactions: ChatMessage['reactions']): ReadonlyMap<string, readonly string[]> {
  const groups = Map.groupBy(reactions ?? [], ({ reaction }) => reaction)
  return new Map([...groups].map(([emoji, group]) => [emoji, group.map(({ userId }) => userId)]))
}
