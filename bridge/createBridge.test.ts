import { EventEmitter } from 'node:events'
import { expect, it, vi } from 'vitest'
import { createBridge } from './createBridge'

function connect() {
  const host = Object.assign(new EventEmitter(), { send: vi.fn(), invoke: vi.fn(async () => 'answer') })
  // biome-ignore lint/suspicious/noExplicitAny: a page may call it with anything
  const bridge = createBridge(host as any, 'linux') as any
  host.send.mockClear()
  return { host, bridge }
}

it('passes on the messages of the table and no others', async () => {
  const { host, bridge } = connect()
  bridge.sendDTMF('call-1', '5')
  expect(host.send).toHaveBeenCalledExactlyOnceWith('send-dtmf', { callId: 'call-1', tone: '5' })
  expect(await bridge.sipSend('OPTIONS')).toBe('answer')
  host.send.mockClear()
  host.invoke.mockClear()

  for (const name of ['shell', 'constructor', 'sip-rx', 'subscriptions']) {
    bridge.send(name, 'x')
    await expect(bridge.invoke(name, 'x')).rejects.toThrow()
  }
  expect(host.send).not.toHaveBeenCalled()
  expect(host.invoke).not.toHaveBeenCalled()
})

it('hands subscribers the payload alone, until they leave', () => {
  const { host, bridge } = connect()
  const heard = vi.fn()
  const other = vi.fn()
  const leave = bridge.on('dial-number', heard)
  bridge.on('dial-number', other)
  host.emit('dial-number', { sender: 'host' }, '205')
  expect(heard).toHaveBeenCalledExactlyOnceWith('205')

  leave()
  leave()
  host.emit('dial-number', {}, '206')
  expect(heard).toHaveBeenCalledOnce()
  expect(other).toHaveBeenCalledTimes(2)

  bridge.on('message-of-the-browser', heard)
  expect(host.eventNames()).toEqual(['dial-number'])
})
