import { digitsOf } from '@/core/text/phoneText'
import { Avatar, type AvatarSize } from '@/ui/Avatar'
import { contactNameOf, UNKNOWN_PEER } from './contactNames'
import type { ApiContact, Contact } from './contactRecords'
import { useContactsStore } from './contactsStore'

interface ContactAvatarProps {
  contact: Pick<Contact, 'id' | 'name' | 'avatar' | 'initials'>
  size?: AvatarSize
  className?: string
}

export function ContactAvatar({ contact, size = 'lg', className }: ContactAvatarProps) {
  return (
    <Avatar
      name={contact.name}
      imageUrl={contact.avatar}
      // Who is named by a number would have a bracket and a digit.
      initials={/[\p{L}?]/u.test(contact.initials) ? contact.initials : ''}
      colorSeed={String(contact.id)}
      size={size}
      className={className}
    />
  )
}

type PeerContact = Pick<ApiContact, 'id'> &
  Partial<Pick<ApiContact, 'firstName' | 'lastName' | 'avatar'> & { name: string }>

interface PhonePeerAvatarProps {
  peerNumber: string
  /** The own line that looks the peer up among the contacts. */
  ownerNumber?: string
  contact?: PeerContact | null
  name?: string | null
  imageUrl?: string | null
  /** For somebody who is no contact here, but known elsewhere. */
  colorSeed?: string
  size?: AvatarSize
  className?: string
}

/** The far end of a call or a text message: a contact, or a number in its own colour. */
export function PhonePeerAvatar(props: PhonePeerAvatarProps) {
  const { peerNumber, ownerNumber, size, className } = props
  const found = useContactsStore(s =>
    props.contact || !ownerNumber ? undefined : s.findContact(ownerNumber, peerNumber),
  )
  const contact: PeerContact | undefined = props.contact ?? found
  const name = contact?.name || contactNameOf(contact) || (props.name ?? '')
  return (
    <Avatar
      // A name of digits would give digits for initials.
      name={/\p{L}/u.test(name) && name !== UNKNOWN_PEER ? name : null}
      imageUrl={contact?.avatar ?? props.imageUrl}
      // The same number comes with and without its plus.
      colorSeed={contact ? String(contact.id) : (props.colorSeed ?? (digitsOf(peerNumber) || peerNumber))}
      size={size}
      className={className}
    />
  )
}
