import { describe, vi } from 'vitest'
import { bench } from '@/test/bench'
import { hostBridge } from '@/test/pbx/hostBridge'
import { isPbxInstalled, startPbx } from '@/test/pbx/pbx'
import { startRoad } from '@/test/pbx/road'
import type { SipService } from './sipAgent'

const PHONES = 50
const PATIENCE = 60_000

/** A phone in a page of its own, which has a link of its own. */
async function createPhone() {
  vi.resetModules()
  vi.doMock(import('@/core/desktop/bridge'), hostBridge)
  const { SipService } = await import('./sipAgent')
  return new SipService()
}

async function registers(phone: SipService, domain: string, extension: string): Promise<boolean> {
  const outcome = new Promise<boolean>(resolve => {
    phone.setCallbacks({ onRegistrationChange: resolve })
    setTimeout(resolve, PATIENCE, false)
  })
  await phone.connect({ extension, domain, password: 'secret', sipServer: `udp://${domain}:45679` })
  return outcome
}

describe.skipIf(!isPbxInstalled)('with a PBX', () => {
  bench(`phones of ${PHONES} that do not register when every fifth datagram is lost`, 0, async () => {
    const pbx = await startPbx()
    // The same ones each time, as far as the phones send in the same order.
    let random = 1
    const road = await startRoad(pbx, () => {
      random = (random * 16_807) % 2_147_483_647
      return random % 5 === 0
    })
    const phones: SipService[] = []
    while (phones.length < PHONES) phones.push(await createPhone())
    const outcomes = await Promise.all(
      phones.map((phone, number) => registers(phone, road.address, String(100 + number))),
    )
    await Promise.all(phones.map(phone => phone.disconnect()))
    road.stop()
    await pbx.stop()
    return outcomes.filter(registered => !registered).length
  })
})
