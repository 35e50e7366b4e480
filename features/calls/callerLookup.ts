import { userDisplayName } from '@/core/text/text'
import { contactNameOf } from '@/features/contacts/contactNames'
import { useContactsStore } from '@/features/contacts/contactsStore'
import { useUsersStore } from '@/features/directory/usersStore'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import type { CallerInfo } from '@/features/softphone/sip/callsAgent'

/** Who is at the other end of a new call: a colleague, or a contact of the own line. */
export function lookupCallerInfo(remoteNumber: string, localNumber?: string): CallerInfo | undefined {
  const colleagues = Object.values(useUsersStore.getState().usersByUuid)
  const colleague = remoteNumber && colleagues.find(({ sipExtension }) => sipExtension === remoteNumber)
  if (colleague) {
    return {
      name: userDisplayName(colleague) || `Ext. ${remoteNumber}`,
      phone: remoteNumber,
      avatar: colleague.avatarUrl || undefined,
      colorSeed: colleague.uuid,
    }
  }
  const contact = localNumber && useContactsStore.getState().findContact(localNumber, remoteNumber)
  if (!contact) return undefined
  const line = usePhoneStore.getState().phoneNumbers.find(({ number }) => number === localNumber)
  const companyColor = line?.companyColor || undefined
  return {
    name: contactNameOf(contact),
    phone: remoteNumber,
    avatar: contact.avatar || undefined,
    colorSeed: String(contact.id),
    company: contact.companyName || undefined,
    companyColor,
    localCompanyName: line?.company,
    localCompanyColor: companyColor,
  }
}
