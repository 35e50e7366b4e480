import { beforeEach, expect, it } from 'vitest'
import { DIALER_SETTINGS_DEFAULTS, useDialerSettingsStore } from './dialerSettingsStore'

const store = useDialerSettingsStore.getState
const last = <Item>(items: readonly Item[]) => items.at(-1)!

beforeEach(() => store().reset())

it('gives new outcomes and recordings an id of their own and the first free key', () => {
  store().addDisposition('  ', 'neutral')
  store().addDisposition('Callback', 'positive')
  expect(last(store().dispositions)).toMatchObject({ id: 'callback-8', shortcut: '8', tone: 'positive' })
  store().addDisposition('!?', 'neutral')
  expect(last(store().dispositions)).toMatchObject({ id: 'custom-9', shortcut: '9' })
  store().addDisposition('Send pricing', 'neutral')
  expect(last(store().dispositions)).toMatchObject({ id: 'send-pricing', shortcut: '' })

  store().addRecording(' Q4 promo ')
  expect(last(store().recordings)).toEqual({ id: 'vm-q4-promo-4', name: 'Q4 promo', duration: '0:28' })
})

it('never gives the id of another, whatever was removed before', () => {
  const add = () => store().addDisposition('Callback', 'neutral')
  add()
  add()
  store().removeDisposition('callback-8')
  add()
  store().addRecording('Promo')
  store().addRecording('Promo')
  store().removeRecording('vm-intro')
  store().addRecording('Promo')
  for (const items of [store().dispositions, store().recordings]) {
    expect(new Set(items.map(({ id }) => id)).size).toBe(items.length)
  }
})

it('keeps what is built in, and always has a default recording while there is one', () => {
  store().removeDisposition('dnc')
  store().toggleDisposition('dnc', false)
  expect(last(store().dispositions)).toMatchObject({ id: 'dnc', enabled: false })
  store().removeRecording('vm-intro')
  expect(store().defaultRecordingId).toBe('vm-webinar')
  store().reset()
  expect(store()).toMatchObject(DIALER_SETTINGS_DEFAULTS)
})
