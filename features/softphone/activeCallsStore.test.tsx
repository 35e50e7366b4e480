import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import type { ActiveCall } from './activeCall'
import { useActiveCallForNumber, useActiveCallsStore, useIncomingCalls } from './activeCallsStore'

const call = (id: string, more: Partial<ActiveCall> = {}) =>
  ({
    id,
    direction: 'inbound',
    state: 'incoming',
    remoteNumber: id,
    localNumber: '100',
    ...more,
  }) as ActiveCall

const drawn: string[] = []

function Ringing() {
  drawn.push(`ringing ${useIncomingCalls().length}`)
  return null
}

function Row({ number }: { number: string }) {
  drawn.push(`${number} ${useActiveCallForNumber(number)?.state}`)
  return null
}

it('redraws only what shows the call that changed', async () => {
  const { _addCall, _updateCall, _removeCall } = useActiveCallsStore.getState()
  await render(
    <>
      <Ringing />
      <Row number="12025550101" />
      <Row number="12025550102" />
    </>,
  )
  const drawnBy = async (change: () => void) => {
    drawn.length = 0
    change()
    await new Promise(requestAnimationFrame)
    return drawn
  }
  expect(await drawnBy(() => _addCall(call('2025550101')))).toEqual(['ringing 1', '12025550101 incoming'])
  const own = call('2025550102', { direction: 'outbound', state: 'connecting' })
  expect(await drawnBy(() => _addCall(own))).toEqual(['12025550102 connecting'])
  expect(await drawnBy(() => _updateCall({ ...own, state: 'active' }))).toEqual(['12025550102 active'])
  expect(await drawnBy(() => _removeCall('2025550101'))).toEqual(['ringing 0', '12025550101 undefined'])
})
