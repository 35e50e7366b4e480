const EXAMPLE_WEBSITE = 'https://www.example.com'

/** `shortName` is what an error calls the field. */
const field = <Name extends string>(name: Name, label: string, placeholder: string, shortName = label) => ({
  name,
  label,
  placeholder,
  shortName,
})

/** In the order of the form. */
export const BRAND_FIELDS = [
  field('entityType', 'Entity type', 'Select entity type'),
  field('displayName', 'Display name', 'Example Supply'),
  field('companyName', 'Legal company name', 'Example Supply LLC', 'Company name'),
  field('ein', 'EIN (Tax ID)', '12-3456789', 'EIN'),
  field('phone', 'Phone', '+12125552368'),
  field('street', 'Street address', '123 Main St', 'Street'),
  field('city', 'City', 'New York'),
  field('state', 'State', 'NY'),
  field('postalCode', 'Postal code', '10001'),
  field('country', 'Country', 'US'),
  field('email', 'Email', 'hello@example.com'),
  field('website', 'Website', EXAMPLE_WEBSITE),
  field('vertical', 'Vertical', 'Select industry vertical'),
]

type BrandField = (typeof BRAND_FIELDS)[number]['name']
export type TenDlcBrandForm = Record<BrandField, string>

export const emptyBrand = Object.fromEntries(BRAND_FIELDS.map(({ name }) => [name, ''])) as TenDlcBrandForm

const patterns: Partial<Record<BrandField, readonly [RegExp, string]>> = {
  phone: [/^\+[1-9]\d{6,14}$/, 'Use +E.164 format, e.g. +12125552368'],
  email: [/^[^\s@]+@[^\s@]+\.[^\s@]+$/, 'Enter a valid email address'],
  website: [/^https?:\/\/.+/i, `Enter a full URL, e.g. ${EXAMPLE_WEBSITE}`],
}

export type BrandErrors = Partial<Record<BrandField, string>>

export function brandErrors(form: TenDlcBrandForm): BrandErrors {
  const errors: BrandErrors = {}
  for (const { name, shortName } of BRAND_FIELDS) {
    const value = form[name].trim()
    const [pattern, objection] = patterns[name] ?? []
    if (!value) errors[name] = `${shortName} is required`
    else if (pattern && !pattern.test(value)) errors[name] = objection
  }
  return errors
}
