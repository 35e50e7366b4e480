import { formatPhoneNumber } from '@/core/phoneText'
import { getCallerName } from '@/core/text'
import type { ApiContact } from '@/features/contacts/contactRecords'
import type { Conversation, LastEvent } from './historyRecords'
import type { PhoneLine } from './phoneStore'

type Named = Pick<ApiContact, 'firstName' | 'lastName'>

export function contactNameOf(contact: Named | null | undefined): string {
  return `${contact?.firstName ?? ''} ${contact?.lastName ?? ''}`.trim()
}

/** Whom a new event can be linked to: a contact without a name says no more than the number. */
export function namedContactOf(contact: (Named & Pick<ApiContact, 'id' | 'avatar'>) | null | undefined) {
  const name = contactNameOf(contact)
  return contact && name ? { id: contact.id, name, avatar: contact.avatar } : null
}

/** Who is at the other end: the contact, what the caller is said to be called, or the number. */
export function peerNameOf(
  conversation: Pick<Conversation, 'peerNumber' | 'callerName'>,
  contact?: Named | null,
): string {
  return contactNameOf(contact) || getCallerName(conversation) || formatPhoneNumber(conversation.peerNumber)
}

/** The last event as a list shows it. Missed calls are told apart by the row itself. */
export function previewOf(event: LastEvent | undefined): string {
  if (!event) return ''
  if (event.type === 'call') return 'Call'
  const text = event.message || event.text
  if (text || !event.hasMedia) return text ?? ''
  const { mediaCount = 1 } = event
  return mediaCount > 1 ? `${mediaCount} attachments` : 'Attachment'
}

/** "via Northfold · Support" */
export function viaLineOf(ownerNumber: string, line: PhoneLine | undefined): string {
  const name = line?.label || formatPhoneNumber(ownerNumber)
  return `via ${line?.company ? `${line.company} · ` : ''}${name}`
}
