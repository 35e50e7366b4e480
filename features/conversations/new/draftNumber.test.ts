import { describe, expect, it } from 'vitest'
import { getCountryByCode } from '@/core/text/countries'
import { toDraftNumber, toDraftTarget, toDraftText } from './draftNumber'

const country = (code: string) => getCountryByCode(code)!

it.each([
  ['RO', '0722 123 456', '40722123456'],
  ['RO', '722123456', '40722123456'],
  ['RO', '+40 722 123 456', '40722123456'],
  ['RO', '0040722123456', '40722123456'],
  ['US', '(415) 555-0100', '14155550100'],
  ['US', '14155550100', '14155550100'],
  ['US', '415', '1415'],
  ['US', '+44 20 7946 0321', '442079460321'],
  // Begins like the country code, which is 91.
  ['IN', '9123456789', '919123456789'],
  ['US', '', ''],
])('in %s "%s" is the number %s', (code, text, number) =>
  expect(toDraftNumber(text, country(code))).toBe(number),
)

it.each([
  ['US', '4155550100', '(415) 555-0100'],
  ['US', '14155550100', '(415) 555-0100'],
  ['US', '100', '100'],
  ['RO', '722123456', '0722 123 456'],
  ['US', '00', '+'],
  ['US', '004930', '+49 30'],
  ['US', '+', '+'],
])('in %s "%s" shows as "%s"', (code, text, shown) => expect(toDraftText(text, country(code))).toBe(shown))

describe('dialling', () => {
  it.each([
    ['*72#', '*72%23'],
    ['204', '204'],
    ['204*7', '204,7'],
    ['(415) 555-0100', '14155550100'],
    ['+44 20 7946 0321', '442079460321'],
    ['415 555 0100 * 12 * 3', '14155550100,12,3'],
    ['', ''],
    [',', ''],
  ])('"%s" gives "%s"', (text, dialled) => expect(toDraftTarget(text, country('US'))).toBe(dialled))
})
