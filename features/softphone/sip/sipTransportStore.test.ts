import { expect, it, vi } from 'vitest'

/** What a page with that record in its storage makes of it. */
async function open(stored: object | null, hasHost: boolean) {
  vi.resetModules()
  vi.doMock('@/core/desktop/bridge', () => ({ bridge: hasHost ? {} : undefined }))
  localStorage.clear()
  if (stored) localStorage.setItem('marnu-sip-transport', JSON.stringify(stored))
  return import('./sipTransportStore')
}

it.each([
  [null, true, 'udp', 'udp://pbx.example:45679', true],
  [{ version: 1, state: { transport: 'tcp' } }, true, 'tcp', 'tcp://pbx.example:45679', true],
  [{ version: 1, state: {} }, true, 'udp', 'udp://pbx.example:45679', true],
  [{ version: 2, state: { transport: 'wss' } }, true, 'wss', 'wss://pbx.example:7443', false],
  [{ version: 2, state: { transport: 'tcp' } }, false, 'tcp', 'wss://pbx.example:7443', false],
])('stored %j, in the desktop program: %s', async (stored, hasHost, choice, url, usesRelay) => {
  const page = await open(stored, hasHost)
  expect(page.buildSipServerUrl('pbx.example')).toBe(url)
  expect(page.isMediaRelayEnabled()).toBe(usesRelay)
  expect(page.useSipTransportStore.getState().transport).toBe(choice)
})
