import { failureText, refusalReason, refusedFields } from '@/core/services/failureText'
import type { Company, User, UserRole } from '@/core/services/records'
import { userDisplayName } from '@/core/text/text'

/** What can be given to a member here. The other roles are the system's. */
export const ASSIGNABLE_ROLES = [
  { role: 'ROLE_USER', label: 'User' },
  { role: 'ROLE_COMPANY_ADMIN', label: 'Admin' },
] as const satisfies readonly { role: UserRole; label: string }[]

export const isAssignable = (role: UserRole) => ASSIGNABLE_ROLES.some(assignable => assignable.role === role)

export function roleLabel(roles: readonly UserRole[] | undefined): string {
  if (roles?.includes('ROLE_ADMIN')) return 'Super Admin'
  return roles?.includes('ROLE_COMPANY_ADMIN') ? 'Admin' : 'User'
}

type Named = Pick<Company, 'name'>

/** The member's companies, else those of the signed-in user's own lines. */
export function memberCompanies(member: User, ownCompanies: readonly Named[]): readonly Named[] {
  if (!member.companies?.length) return ownCompanies
  return member.companies.filter(
    company => typeof company !== 'string' && typeof company?.name === 'string',
  ) as Company[]
}

/** A long name stands by its last word. */
export function companyChipText(name: string): string {
  if (name.length <= 12) return name || '--'
  return name.trim().split(/\s+/).at(-1)!
}

const EXTENSION_PATTERN = /^[1-9]\d{2,3}$/

/** Why a member cannot have an extension, if anything speaks against it. */
export function extensionObjection(
  extension: string,
  member: User,
  members: readonly User[],
): string | undefined {
  if (!EXTENSION_PATTERN.test(extension)) return 'Extension must be 3 or 4 digits without a leading zero'
  const holder = members.find(({ id, sipExtension }) => id !== member.id && sipExtension === extension)
  return holder && `Extension ${extension} is already used by ${userDisplayName(holder)}`
}

/** Why the service refused, field by field where it says so. */
export function memberErrorText(failure: unknown, otherwise: string): string {
  const reasons = refusedFields(failure).map(({ message }) => message)
  if (reasons.length > 0) return reasons.join(', ')
  return refusalReason(failure) ?? failureText(failure, otherwise)
}
