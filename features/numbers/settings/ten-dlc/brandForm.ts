import type { TenDlcBrandForm } from './tenDlcClient'

type BrandField = keyof TenDlcBrandForm

const EXAMPLE_WEBSITE = 'https://www.example.com'

interface FieldLook {
  name: BrandField
  label: string
  /** What its error calls it, where that is not the label. */
  shortName?: string
  placeholder: string
}

/** In the order of the form. */
export const BRAND_FIELDS: readonly FieldLook[] = [
  { name: 'entityType', label: 'Entity type', placeholder: 'Select entity type' },
  { name: 'displayName', label: 'Display name', placeholder: 'Example Supply' },
  {
    name: 'companyName',
    label: 'Legal company name',
    shortName: 'Company name',
    placeholder: 'Example Supply LLC',
  },
  { name: 'ein', label: 'EIN (Tax ID)', shortName: 'EIN', placeholder: '12-3456789' },
  { name: 'phone', label: 'Phone', placeholder: '+12125552368' },
  { name: 'street', label: 'Street address', shortName: 'Street', placeholder: '123 Main St' },
  { name: 'city', label: 'City', placeholder: 'New York' },
  { name: 'state', label: 'State', placeholder: 'NY' },
  { name: 'postalCode', label: 'Postal code', placeholder: '10001' },
  { name: 'country', label: 'Country', placeholder: 'US' },
  { name: 'email', label: 'Email', placeholder: 'hello@example.com' },
  { name: 'website', label: 'Website', placeholder: EXAMPLE_WEBSITE },
  { name: 'vertical', label: 'Vertical', placeholder: 'Select industry vertical' },
]

export const emptyBrand = Object.fromEntries(
  BRAND_FIELDS.map(({ name }) => [name, '']),
) as unknown as TenDlcBrandForm

const patterns: Partial<Record<BrandField, readonly [RegExp, string]>> = {
  phone: [/^\+[1-9]\d{6,14}$/, 'Use +E.164 format, e.g. +12125552368'],
  email: [/^[^\s@]+@[^\s@]+\.[^\s@]+$/, 'Enter a valid email address'],
  website: [/^https?:\/\/.+/i, `Enter a full URL, e.g. ${EXAMPLE_WEBSITE}`],
}

export type BrandErrors = Partial<Record<BrandField, string>>

export function brandErrors(form: TenDlcBrandForm): BrandErrors {
  const errors: BrandErrors = {}
  for (const { name, label, shortName = label } of BRAND_FIELDS) {
    const value = form[name].trim()
    const [pattern, objection] = patterns[name] ?? []
    if (!value) errors[name] = `${shortName} is required`
    else if (pattern && !pattern.test(value)) errors[name] = objection
  }
  return errors
}
