/** What the search for new numbers offers, as the telecom provider knows it. */

export const NUMBER_TYPE_OPTIONS = [
  { value: 'local', label: 'Local' },
  { value: 'mobile', label: 'Mobile' },
  { value: 'national', label: 'National' },
  { value: 'toll_free', label: 'Toll-Free' },
]

export const SEARCH_BY_OPTIONS = [
  { value: 'national_destination_code', label: 'Area Code', placeholder: 'e.g. 312' },
  { value: 'locality', label: 'City / Region', placeholder: 'e.g. Chicago' },
  { value: 'administrative_area', label: 'State / Province', placeholder: 'e.g. IL' },
]

export const PATTERN_FILTER_OPTIONS = [
  { value: 'starts_with', label: 'Starts with', placeholder: 'e.g. 562' },
  { value: 'ends_with', label: 'Ends with', placeholder: 'e.g. 356' },
  { value: 'contains', label: 'Contains', placeholder: 'e.g. 56' },
]

export const RESULT_LIMITS = [10, 20, 50, 100]

const countryCodes = `
  AL AO AI AG AR AU AT BS BD BB BE BZ BJ BM BO BA BW BR VG BN BG BF KH CM CA KY CL CN CO CR HR CY CZ CD DK DM DO
  EC EG SV EE ET FI FR GF GE DE GH GR GD GP GT HN HK HU IS ID IQ IE IL IT CI JM JP JO KZ KE KW LV LT LU MY MT MQ
  MU YT MX MD MC ME MA MZ MM NP NL NZ NI NG NO OM PK PA PG PY PE PH PL PT PR QA MK RE RO RU RW BL MF RS SC SG SK
  SI ZA KR ES LK SE CH TZ TH TT TC VI UG UA GB US UY UZ VN ZM ZW
`.match(/\S+/g)!

const names = new Intl.DisplayNames('en', { type: 'region' })

/** Those that have numbers to sell: the United States first, then by name. */
export const SEARCH_COUNTRIES = countryCodes
  .map(code => ({ code, name: names.of(code) ?? code }))
  .sort((a, b) => Number(b.code === 'US') - Number(a.code === 'US') || a.name.localeCompare(b.name))

const FEATURE_LABELS: Partial<Record<string, string>> = {
  voice: 'Voice',
  sms: 'SMS',
  mms: 'MMS',
  fax: 'Fax',
  emergency: 'Emergency',
  hd_voice: 'HD Voice',
  international_sms: 'Intl SMS',
}

export const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

export const featureLabel = (feature: string) =>
  FEATURE_LABELS[feature] ?? capitalized(feature.replaceAll('_', ' '))
