import type { CompanyNumber } from '@/core/services/records'
import { initialsOf } from '@/core/text/text'
import { contactNameOf } from './contactNames'

export interface ContactPhoneNumber {
  id: number
  /** Digits. */
  phoneNumber: string
  isPrimary?: boolean
}

export interface ContactTag {
  id: number
  name: string
  color?: string | null
}

/** A contact as the service sends it. */
export interface ApiContact {
  id: number
  firstName: string | null
  lastName: string | null
  email: string | null
  /** Where the contact works. */
  companyName: string | null
  jobTitle: string | null
  avatar: string | null
  country: string | null
  state: string | null
  city: string | null
  zip: string | null
  address1: string | null
  address2: string | null
  isBlocked: boolean
  /** The caller id: stands in for a missing phone number. */
  cid?: string | null
  /** The own number the contact belongs to; null when the whole company shares it. */
  ownerNumber: string | null
  number: CompanyNumber | null
  /** The first is the main one. */
  phoneNumbers?: ContactPhoneNumber[]
  tags?: ContactTag[]
}

type ContactColor = 'green' | 'purple' | 'red' | 'blue'

/** A contact as the screens work with it. */
export interface Contact {
  id: number
  firstName: string
  lastName: string
  name: string
  initials: string
  avatar?: string
  jobTitle: string
  company: string
  companyColor: ContactColor
  phone: string
  email: string
  tags: string[]
  tagIds: number[]
  country?: string
  state?: string
  city?: string
  zip?: string
  address1?: string
  address2?: string
  isBlocked: boolean
  phoneNumbers: string[]
  phoneNumberItems: Pick<ContactPhoneNumber, 'id' | 'phoneNumber'>[]
  /** The own line the contact is bound to. */
  numberId?: number
  ownerNumber?: string
}

/** The whole address book: by own number or `COMPANY_CONTACTS_GROUP`, then by phone number. */
export type GroupedContacts = Record<string, Record<string, ApiContact>>

/** The group of the contacts that the whole company shares. */
export const COMPANY_CONTACTS_GROUP = 'company'

export function mapApiContactToContact(contact: ApiContact): Contact {
  const name = contactNameOf(contact)
  const company = contact.companyName ?? ''
  const phones = contact.phoneNumbers ?? []
  return {
    id: contact.id,
    firstName: contact.firstName ?? '',
    lastName: contact.lastName ?? '',
    name: name || 'Unknown',
    initials: initialsOf(name) || '?',
    avatar: contact.avatar || undefined,
    jobTitle: contact.jobTitle ?? '',
    company,
    companyColor: colorOf(company),
    phone: phones[0]?.phoneNumber || contact.cid || '',
    email: contact.email ?? '',
    tags: (contact.tags ?? []).map(tag => tag.name),
    tagIds: (contact.tags ?? []).map(tag => tag.id),
    country: contact.country || undefined,
    state: contact.state || undefined,
    city: contact.city || undefined,
    zip: contact.zip || undefined,
    address1: contact.address1 || undefined,
    address2: contact.address2 || undefined,
    isBlocked: contact.isBlocked,
    phoneNumbers: phones.map(({ phoneNumber }) => phoneNumber),
    phoneNumberItems: phones.map(({ id, phoneNumber }) => ({ id, phoneNumber })),
    numberId: contact.number?.id,
    ownerNumber: contact.ownerNumber || undefined,
  }
}

const colors = ['green', 'purple', 'red', 'blue'] as const

/** The same name gets the same colour on every machine. */
function colorOf(company: string): ContactColor {
  let hash = 0
  for (let index = 0; index < company.length; index++) {
    hash = (Math.imul(hash, 31) + company.charCodeAt(index)) | 0
  }
  return colors[Math.abs(hash) % colors.length]!
}
