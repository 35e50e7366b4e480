import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { SipConnectReply, SipLinkReport } from '@/bridge/messages'
import { IpcTransport } from './ipcTransport'

const host = vi.hoisted(() => ({
  sipConnect: vi.fn<() => Promise<SipConnectReply>>(),
  sipSend: vi.fn(async () => ({ ok: true })),
  sipDisconnect: vi.fn(),
  listeners: new Set<(report: SipLinkReport) => void>(),
  onSipRx: () => () => {},
  onSipState(listener: (report: SipLinkReport) => void) {
    host.listeners.add(listener)
    return () => void host.listeners.delete(listener)
  },
}))
vi.mock(import('@/core/desktop/bridge'), () => ({ bridge: host as never }))

let transport: IpcTransport
let events: string[]

const report = (state: SipLinkReport['state'], error: string | null = null) => {
  for (const listener of host.listeners) listener({ state, error, local: null })
}

beforeEach(() => {
  host.sipConnect.mockReset().mockResolvedValue({ ok: true })
  events = []
  transport = new IpcTransport(undefined, { server: 'tcp://pbx.example:45679' })
  transport.stateChange.addListener(state => events.push(state))
  transport.onConnect = () => events.push('onConnect')
  transport.onDisconnect = error => events.push(`onDisconnect ${error?.message}`)
})
afterEach(() => host.listeners.clear())

it('connects when the host says so, not when it replies', async () => {
  const connecting = transport.connect()
  expect(transport.connect()).toBe(connecting)
  await expect(transport.send('BYE')).rejects.toThrow('Transport not connected (state=Connecting)')
  expect(host.sipSend).not.toHaveBeenCalled()
  expect(events).toEqual(['Connecting'])
  report('Connected')
  await connecting
  expect(events).toEqual(['Connecting', 'Connected', 'onConnect'])
})

it('follows a link that the host loses and reopens', async () => {
  transport.connect()
  report('Connected')
  events = []
  report('Disconnected', 'socket error')
  report('Connecting')
  report('Disconnected')
  report('Connected')
  report('Disconnected')
  expect(events).toEqual([
    ...['Disconnected', 'onDisconnect socket error', 'Connected', 'onConnect'],
    ...['Disconnected', 'onDisconnect Transport disconnected'],
  ])
})

it('can ask again when the host refused', async () => {
  host.sipConnect.mockResolvedValueOnce({ ok: false, error: 'unparseable server URL: tcp://x' })
  await expect(transport.connect()).rejects.toThrow('unparseable server URL: tcp://x')
  expect(transport.state).toBe('Disconnected')
  await transport.dispose()
  const again = transport.connect()
  report('Connected')
  await again
})

it('gives up a connect at once when it is told to disconnect', async () => {
  const connecting = transport.connect()
  const leaving = transport.disconnect()
  await expect(connecting).rejects.toThrow()
  await expect(transport.connect()).rejects.toThrow('Transport is disconnecting')
  report('Disconnected')
  await leaving
})

it('tells the stack what the host could not send', async () => {
  transport.connect()
  report('Connected')
  host.sipSend.mockResolvedValueOnce({ ok: false, error: 'transport not connected' } as never)
  await expect(transport.send('BYE')).rejects.toThrow('transport not connected')
})
