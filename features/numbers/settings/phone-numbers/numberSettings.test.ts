import { beforeEach, expect, it } from 'vitest'
import type { CompanyNumber } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, lostConnection, refuse } from '@/test/wire'
import { loadCallFlowSettings, loadSummaryInstructions, saveSummaryInstructions } from './callSettings'
import { validateCallerName } from './numberChanges'
import { displayNumber, toPhoneNumberRow } from './numberRows'

const ann = { id: 1, uuid: 'u1', firstName: 'Ann', email: 'ann@larkfield.example' }
const record = (more: object) => ({ id: 4, number: '14155550100', ...more }) as CompanyNumber

it('shows what a record holds, whatever it leaves out', () => {
  const brief = toPhoneNumberRow(record({ company: '/api/companies/1', users: ['/api/users/1', ann] }))
  expect(brief).toMatchObject({
    uuid: '4',
    company: '',
    companyUuid: '',
    status: 'available',
    hasVoice: true,
    hasSms: false,
    assignedUserUuids: ['u1'],
  })
  expect(displayNumber(brief)).toBe('(415) 555-0100')
  expect(toPhoneNumberRow(record({ features: ['mms'] }))).toMatchObject({ hasVoice: false, hasSms: true })
})

it.each([
  ['  Fifteen letters  ', undefined],
  ['Sixteen letters!', 'Only latin letters, digits and spaces.'],
  ['Café', 'Only latin letters, digits and spaces.'],
  ['Sixteen lettersX', 'At most 15 characters.'],
  ['', undefined],
])('judges the caller name "%s"', (name, objection) => expect(validateCallerName(name)).toBe(objection))

const PATH = '/api/summary-instructions/1415'
let answers: Record<string, unknown>
let wire: ReturnType<typeof fakeWire>
beforeEach(() => {
  answers = {}
  wire = fakeWire(answers)
  replaceTransport(wire.adapter)
})

it('takes a refusal for no instructions, but no breakdown', async () => {
  answers[`GET ${PATH}`] = refuse(404)
  expect(await loadSummaryInstructions('1415')).toEqual({ text: '', exists: false })
  answers[`GET ${PATH}`] = { item: { instructions: 'Look at prices' } }
  expect(await loadSummaryInstructions('1415')).toEqual({ text: 'Look at prices', exists: true })
  for (const failure of [refuse(503), lostConnection]) {
    answers[`GET ${PATH}`] = failure
    await expect(loadSummaryInstructions('1415')).rejects.toThrow()
  }
})

it.each([
  [' Look ', true, `PUT ${PATH}`],
  [' Look ', false, 'POST /api/summary-instructions'],
  ['  ', true, `DELETE ${PATH}`],
  ['  ', false, undefined],
])('saves the instructions "%s" over stored ones: %s', async (text, exists, line) => {
  if (line) answers[line] = {}
  await saveSummaryInstructions('1415', text, exists)
  expect(wire.lines()).toEqual(line ? [line] : [])
  if (text.trim()) expect(wire.sent[0]?.body).toMatchObject({ instructions: text })
})

it('knows no call flow without an id', async () => {
  answers['GET /api/call_flows/by-number/1415'] = { member: [] }
  expect(await loadCallFlowSettings('1415')).toBeNull()
})
