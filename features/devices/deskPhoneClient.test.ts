import { AxiosError } from 'axios'
import { expect, it } from 'vitest'
import { apiErrorMessage } from './deskPhoneClient'

const refused = (data: unknown) => new AxiosError('Refused', undefined, undefined, null, { data } as never)

it.each([
  [refused({ 'hydra:description': ' Taken ', detail: 'Other' }), ' Taken '],
  [refused({ detail: 'Unknown number' }), 'Unknown number'],
  [refused({ 'hydra:description': '', detail: 'Unseen' }), 'Could not save.'],
  [refused({ title: 'Only a title' }), 'Could not save.'],
  [refused('<html>'), 'Could not save.'],
  [new AxiosError('Network Error'), 'Could not save.'],
])('tells the reason of a refusal', (failure, text) =>
  expect(apiErrorMessage(failure, 'Could not save.')).toBe(text),
)
