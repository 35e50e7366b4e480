/** Records of the service that many features read, as its answers bring them. */

export type UserRole = 'ROLE_USER' | 'ROLE_COMPANY_ADMIN' | 'ROLE_ADMIN' | 'ROLE_SUPERVISOR'

export interface Company {
  id: number
  uuid: string
  name: string
  email?: string | null
  phoneNumber?: string | null
  /** Two letters; decides the phone formats of the company. */
  country?: string | null
  address1?: string | null
  address2?: string | null
  city?: string | null
  state?: string | null
  zip?: string | null
  billingAddressSame?: boolean
  billingCountry?: string | null
  billingCity?: string | null
  billingAddress?: string | null
  billingZip?: string | null
  avatarUrl?: string | null
  logo?: string | null
  color?: string | null
  /** The phones of the company register there. */
  sipDomain?: string | null
  subdomain?: string | null
}

/** A phone number that a company holds. */
export interface CompanyNumber {
  id: number
  uuid?: string
  /** Digits, as the service stores them. */
  number: string
  friendlyNumber?: string
  label?: string | null
  provider?: string | null
  cnam?: string | null
  features?: string[]
  status?: string
  company?: Company | null
  /** Users who may use the number: records or IRIs. */
  users?: (Pick<User, 'id' | 'uuid' | 'firstName' | 'lastName' | 'avatarUrl' | 'email'> | string)[]
}

/** A member of the company, as the directory lists them. */
export interface User {
  id: number
  uuid: string
  email: string
  firstName?: string | null
  lastName?: string | null
  roles?: UserRole[]
  sipExtension?: string | null
  avatarUrl?: string | null
  phoneNumber?: string | null
  /** False until the member has completed the account. */
  isVerified?: boolean
  /** IRI of the member this one sits under. */
  parent?: string | null
  /** Records or IRIs. */
  numbers?: (CompanyNumber | string)[]
  /** Records or IRIs. */
  companies?: (Company | string)[]
  ownedCompanies?: Company[]
}

/** The signed-in user: a `User` with everything filled in. */
export interface Profile extends User {
  /** The phone registers with it. It is a credential: it never enters plain storage. */
  sipPassword?: string | null
  numbers?: CompanyNumber[]
  companies?: Company[]
}

export interface Department {
  id: number
  uuid: string
  name: string
  color?: string | null
  company?: string
  /** IRIs or uuids of the members. */
  users?: string[]
}

/** Both administrator roles have the same rights in the program. */
export function isAdministrator(user: Pick<User, 'roles'> | null | undefined): boolean {
  return user?.roles?.some(role => role === 'ROLE_ADMIN' || role === 'ROLE_COMPANY_ADMIN') ?? false
}
