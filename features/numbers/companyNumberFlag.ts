import type { Profile } from '@/core/services/records'

/** The company that the user's first number is for. */
export function firstCompanyOf(user: Profile | null) {
  return user?.ownedCompanies?.[0] ?? user?.companies?.[0]
}

const keyOf = (companyUuid: string) => `marnu:company-has-number:${companyUuid}`

/** Whether this device has seen that the company owns a phone number. */
export function companyHasKnownNumber(companyUuid: string | null | undefined): boolean {
  if (!companyUuid) return false
  try {
    return localStorage.getItem(keyOf(companyUuid)) === '1'
  } catch {
    return false
  }
}

export function markCompanyHasNumber(companyUuid: string | null | undefined): void {
  if (!companyUuid) return
  try {
    localStorage.setItem(keyOf(companyUuid), '1')
  } catch {
    // Then the service is asked again the next time.
  }
}
