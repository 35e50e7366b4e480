import { asFields } from '@/core/services/fields'

export interface TenDlcEnumEntry {
  code: string
  displayName?: string
  details?: { minSubUsecases?: unknown; maxSubUsecases?: unknown; validSubUsecase?: unknown }
}

export interface TenDlcBrand {
  id: number
  /** Names the brand in every request; missing until the provider has taken it. */
  externalId?: string | null
  status?: string | null
  brandData?: {
    displayName?: string
    companyName?: string
    identityStatus?: string
    status?: string
  } | null
}

export interface TenDlcCampaign {
  id: number
  externalId?: string | null
  status?: string | null
  campaignData?: { usecase?: string; assignedNumbers?: unknown } | null
}

interface CarrierTerms {
  carrier?: string | null
  mnoId?: string | number | null
  qualify?: boolean | null
  /** The carrier looks at the campaign itself. */
  mnoReview?: boolean | null
  /** Messages a minute. */
  smsTpm?: number | null
  mmsTpm?: number | null
  brandTier?: string | null
  /** Messages a day. */
  brandDailyCap?: number | null
}

export interface UsecaseQualification {
  carriers?: CarrierTerms[]
  /** Dollars. */
  monthlyFee?: number | null
  quarterlyFee?: number | null
  annualFee?: number | null
}

export const brandStatus = ({ brandData, status }: TenDlcBrand): string =>
  brandData?.identityStatus ?? brandData?.status ?? status ?? 'UNKNOWN'

export const isBrandVerified = (brand: TenDlcBrand): boolean =>
  ['VERIFIED', 'VETTED_VERIFIED'].includes(brandStatus(brand).toUpperCase())

export const brandTitle = ({ id, externalId, brandData }: TenDlcBrand): string =>
  brandData?.displayName || brandData?.companyName || externalId || `Brand #${id}`

export const campaignTitle = ({ id, externalId, campaignData }: TenDlcCampaign): string =>
  campaignData?.usecase || externalId || `Campaign #${id}`

/** They are the names in an object; an empty one comes as a list. */
export function campaignAssignedNumbers({ campaignData }: TenDlcCampaign): string[] {
  const numbers = campaignData?.assignedNumbers
  return Array.isArray(numbers) ? [] : Object.keys(asFields(numbers))
}

/** The same number is written with and without its "+". */
export function normalizeCampaignNumber(number: string): string {
  const trimmed = number.trim()
  return trimmed.startsWith('+') ? trimmed : `+${trimmed}`
}

export type StatusTone = 'success' | 'pending' | 'danger' | 'neutral'

export function statusTone(status: string | null | undefined): StatusTone {
  const text = status?.toUpperCase() ?? ''
  if (['VERIFIED', 'VETTED_VERIFIED', 'TCR_ACCEPTED', 'ACTIVE'].includes(text)) return 'success'
  if (text.includes('PENDING') || text === 'UNVERIFIED' || text === 'OK') return 'pending'
  return /FAIL|REJECT|ERROR/.test(text) ? 'danger' : 'neutral'
}

interface Identified {
  externalId?: string | null
}

/** Puts a record in the place of its former self, else at the end. */
export function withRecord<T extends Identified>(records: readonly T[], record: T): T[] {
  const isSame = ({ externalId }: T) => Boolean(externalId) && externalId === record.externalId
  return records.some(isSame) ? records.map(known => (isSame(known) ? record : known)) : [...records, record]
}

/** One that the provider has taken: only such a record can be asked about. */
export type Registered<Item> = Item & { externalId: string }

export const isRegistered = <Item extends { externalId?: string | null }>(
  item: Item,
): item is Registered<Item> => Boolean(item.externalId)
