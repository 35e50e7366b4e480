import { expect, it } from 'vitest'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { summaryInstructionsApi } from './numbersClient'

it('encodes numbers in paths', async () => {
  const wire = fakeWire({})
  replaceTransport(wire.adapter)
  await summaryInstructionsApi.get('+1 202').catch(() => {})
  expect(wire.lines()).toEqual(['GET /api/summary-instructions/%2B1%20202'])
})
