import { expect, it } from 'vitest'
import {
  formatMac,
  isValidLineKeysPerLine,
  isValidMac,
  maxAccountsFor,
  normalizeMac,
  planLineKeys,
} from './deskPhoneRules'

it.each([
  ['80:5E:C0:12:34:56', '805ec0123456', '80:5E:C0:12:34:56'],
  [' 805e.c012.3456 ', '805ec0123456', '80:5E:C0:12:34:56'],
  ['80 5e-c0 12 34-56', '805ec0123456', '80:5E:C0:12:34:56'],
  ['80:5E:C0:12:34', null, '80:5E:C0:12:34'],
  ['805ec012345g', null, '805ec012345g'],
  ['805ec01234567', null, '805ec01234567'],
])('reads the MAC address %j', (text, stored, shown) => {
  expect(isValidMac(text) ? normalizeMac(text) : null).toBe(stored)
  expect(formatMac(text)).toBe(shown)
})

it.each([
  [[1, 2, 5], true, 3, { 1: 'keys 1–3', 2: 'keys 4–6', 5: 'keys 7–9' }, 9],
  [[3, 1], true, 1, { 1: 'key 1', 3: 'key 2' }, 2],
  [[3, 1], false, 4, { 1: 'key 1', 3: 'key 3' }, 3],
  [[], true, 3, {}, 0],
])('lays lines %j out on the keys (automatically: %s)', (positions, auto, perLine, keys, total) => {
  const plan = planLineKeys(positions, auto, perLine)
  expect({ keys: Object.fromEntries(plan.keys), total: plan.total }).toEqual({ keys, total })
})

it('knows the limits', () => {
  expect([0, 1, 2.5, 999, 1000, Number.NaN].filter(isValidLineKeysPerLine)).toEqual([1, 999])
  expect(['T41S', null, 'T99X'].map(maxAccountsFor)).toEqual([6, 16, 16])
})
