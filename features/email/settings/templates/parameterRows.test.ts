import { expect, it } from 'vitest'
import { newRow, toParameters } from './parameterRows'
import { canEditTemplateItem } from './templateRights'

const rows = (...parameters: { key?: string; label?: string; defaultValue?: string }[]) =>
  parameters.map(parameter => newRow({ key: '', label: '', required: false, defaultValue: '', ...parameter }))

it('saves the parameters that were written, each under a key', () => {
  const written = rows(
    { key: ' week ', defaultValue: ' next ' },
    { label: ' Client name ', defaultValue: '  ' },
    { key: ' ', label: ' ', defaultValue: 'lost' },
  )
  expect(toParameters(written)).toEqual([
    { key: 'week', label: 'week', required: false, defaultValue: ' next ' },
    { key: 'client_name', label: 'Client name', required: false, defaultValue: '' },
  ])
})

it.each([
  [rows({ key: '1st', label: 'First' }), 'Invalid parameter key "1st"'],
  [rows({ label: 'Client name' }, { key: 'client_name' }), 'Duplicate parameter "client_name"'],
])('says what is wrong', (written, text) => expect(() => toParameters(written)).toThrow(text))

it.each([
  ['personal', 'me', false, true],
  ['personal', 'ann', true, false],
  ['company', 'me', false, false],
  ['company', 'ann', true, true],
] as const)(
  'a %s item of %s can be changed (as administrator: %s): %s',
  (scope, owner, isAdministrator, can) =>
    expect(canEditTemplateItem({ scope, ownerUserUuid: owner }, { uuid: 'me', isAdministrator })).toBe(can),
)
