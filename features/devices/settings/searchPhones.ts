import { textOr } from '@/core/services/fields'
import type { User } from '@/core/services/records'
import { userDisplayName } from '@/core/text/text'
import type { Device, DeviceLine, PbxExtension } from '../deskPhoneClient'
import { formatMac } from '../deskPhoneRules'

interface Company {
  phones: readonly Device[]
  linesByPhone: ReadonlyMap<string, readonly DeviceLine[]>
  extensions: readonly PbxExtension[]
  members: readonly User[]
}

const bare = (text: string) => text.replace(/[\s:.-]/g, '')

/** Each phone with what its row shows. */
export function listPhones({ phones, linesByPhone, extensions, members }: Company) {
  const extensionOf = new Map(extensions.map(one => [one['@id'], one.extension]))
  const names = new Map(members.map(member => [member.uuid?.toLowerCase(), userDisplayName(member)]))
  return phones.map(phone => {
    const lines = linesByPhone.get(phone['@id']) ?? []
    const user = phone.userUuid ? (names.get(phone.userUuid.toLowerCase()) ?? 'Unknown user') : 'Nobody'
    const texts = [
      phone.mac,
      formatMac(phone.mac),
      phone.label,
      user,
      phone.model,
      phone.lanIp,
      ...lines.flatMap(line => [line.label, line.displayName, extensionOf.get(line.extension)]),
    ].flatMap(text => textOr(text, '').toLowerCase() || [])
    return {
      phone,
      user,
      /** What its lines call out as. */
      callsOutAs: lines.flatMap(line => line.displayName || extensionOf.get(line.extension) || []),
      /** In lower case, and once more without what people write between digits. */
      texts: [...texts, ...texts.map(bare)],
    }
  })
}

export type ListedPhone = ReturnType<typeof listPhones>[number]

export function searchPhones(phones: readonly ListedPhone[], query: string): readonly ListedPhone[] {
  const typed = query.trim().toLowerCase()
  if (!typed) return phones
  const digits = bare(typed)
  return phones.filter(({ texts }) =>
    texts.some(text => text.includes(typed) || (digits !== '' && text.includes(digits))),
  )
}
