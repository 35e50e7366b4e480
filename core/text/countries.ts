import { getCountries, getCountryCallingCode } from 'libphonenumber-js'

export interface Country {
  /** Two upper-case letters. */
  code: string
  name: string
  /** "+" and the calling code. */
  dialCode: string
}

const names = new Intl.DisplayNames('en', { type: 'region' })

export const countries: readonly Country[] = getCountries().map(code => ({
  code,
  name: names.of(code) ?? code,
  dialCode: `+${getCountryCallingCode(code)}`,
}))

export function getCountryByCode(code: string | null | undefined): Country | undefined {
  return countries.find(country => country.code === code)
}
