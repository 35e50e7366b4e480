import { expect, it } from 'vitest'
import { readConfig } from './config'

it('lets build variables replace defaults, also by an empty text', () => {
  const usual = readConfig({})
  const { api } = readConfig({ MARNU_BACKEND_URL: 'http://127.0.0.1:1', MARNU_NOTES_URL: '' })
  expect(api).toEqual({ ...usual.api, backendUrl: 'http://127.0.0.1:1', notesUrl: '' })
  expect(usual.elevenlabs.apiKey).toBe('')
})

it.each([
  ['1', true],
  ['true', false],
  ['', false],
  [undefined, false],
])('mock mode with %j is %s', (value, isOn) => {
  expect(readConfig({ MARNU_MOCK_DATA: value }).mockData).toBe(isOn)
})
