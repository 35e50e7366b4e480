import type { NoteRecipient } from './noteRecords'

export interface NoteRecipientSelection {
  mode: 'everyone' | 'specific'
  /** Both lists stay while everyone is notified: who switches back finds them again. */
  userUuids: readonly string[]
  /** Own lines, in digits. */
  phoneNumbers: readonly string[]
}

export const EVERYONE_RECIPIENTS: NoteRecipientSelection = {
  mode: 'everyone',
  userUuids: [],
  phoneNumbers: [],
}

/** The recipients of a new note; none are named for everyone, nor when nobody was chosen. */
export function resolveNoteRecipients(selection: NoteRecipientSelection): NoteRecipient[] | undefined {
  if (selection.mode === 'everyone') return undefined
  const recipients: NoteRecipient[] = [
    ...selection.userUuids.map(userUuid => ({ target: 'user' as const, userUuid })),
    ...selection.phoneNumbers.map(phoneNumber => ({ target: 'number' as const, phoneNumber })),
  ]
  return recipients.length > 0 ? recipients : undefined
}
