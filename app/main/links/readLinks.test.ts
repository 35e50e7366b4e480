import { expect, it } from 'vitest'
import { readMarnuLink, readTelLink } from './readLinks'

it.each([
  ['tel:+1%20(555)%20010-0123?x=1', '+15550100123'],
  ['TEL:205', '205'],
  ['tel:905;ext=5', '905'],
  ['tel:905%3Bext=5', '905'],
  ['tel:905,,5', '905'],
  ['tel:%2B44%2020', '+4420'],
  ['tel:0 20 +7', '0207'],
  ['tel:abc', null],
  ['tel:', null],
  ['tel:12%', null],
  ['tel:?5551234', null],
])('%s dials %s', (url, number) => expect(readTelLink(url)).toBe(number))

const challenge = '0123456789abcdef'.repeat(4)

it.each([
  [
    `google-callback?challengeToken=${challenge}&token=t`,
    { message: 'two-factor-challenge', payload: challenge },
  ],
  [`google-callback?challengeToken=${challenge.slice(1)}&token=t`, { message: 'google-token', payload: 't' }],
  [
    `apple-callback?challengeToken=${challenge.toUpperCase()}&token=t`,
    { message: 'apple-token', payload: 't' },
  ],
  [
    'apple-callback?registrationToken=r&nextStep=phone',
    { message: 'apple-registration', payload: { registrationToken: 'r', nextStep: 'phone' } },
  ],
  ['google-callback?registrationToken=r', 'nothing'],
  ['google-callback?token=', 'nothing'],
  [
    'email-oauth-callback?connected=1&accountId=7',
    { message: 'email-oauth-result', payload: { connected: true, accountId: '7', error: null } },
  ],
  [
    'email-oauth-callback?connected=true&error=denied',
    { message: 'email-oauth-result', payload: { connected: false, accountId: null, error: 'denied' } },
  ],
  ['calendar-oauth-callback', { message: 'calendar-oauth-result', payload: undefined }],
  ['elsewhere?token=t', 'unknown'],
  ['[', 'unknown'],
])('marnu://%s', (rest, outcome) => expect(readMarnuLink(`marnu://${rest}`)).toEqual(outcome))
