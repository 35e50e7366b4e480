import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { patient } from '@/test/patience'
import { isPbxInstalled, type Pbx, startPbx, trustPbx } from '@/test/pbx/pbx'
import { startRoad } from '@/test/pbx/road'
import { accept, type ScriptedPeer, startScriptedPeer } from '@/test/pbx/scriptedPeer'
import { SipService } from './sipAgent'
import { buildSipServerUrl, type SipTransport, useSipTransportStore } from './sipTransportStore'

vi.mock(import('@/core/desktop/bridge'), async () => (await import('@/test/pbx/hostBridge')).hostBridge())

let phone: SipService
/** What the phone told its user, in order. */
let told: string[]
let logged: string[]
let listener: (() => void) | undefined

beforeEach(() => {
  logged = []
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation((...words) => {
      logged.push(words.join(' '))
      listener?.()
    })
  }
  useSipTransportStore.setState({ transport: 'udp' })
  told = []
  const tell = (what: string) => {
    told.push(what)
    listener?.()
  }
  phone = new SipService()
  phone.setCallbacks({
    onRegistrationChange: registered => tell(registered ? 'registered' : 'lost'),
    onRegistrationRefused: () => tell('refused'),
  })
})

afterEach(async () => {
  await phone.disconnect()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const credentials = (domain: string, extension = '100', password = 'secret') => ({
  extension,
  domain,
  password,
  sipServer: buildSipServerUrl(domain),
})

/** Waits until the phone has told exactly this. */
function untilTold(...all: string[]): Promise<void> {
  return new Promise(resolve => {
    listener = () => {
      if (told.join() === all.join()) resolve()
    }
    listener()
  })
}

/** Waits until the phone has logged this since the last wait. */
function untilLogged(text: string): Promise<void> {
  return new Promise(resolve => {
    listener = () => {
      const index = logged.findIndex(line => line.includes(text))
      if (index < 0) return
      logged = logged.slice(index + 1)
      resolve()
    }
    listener()
  })
}

describe.skipIf(!isPbxInstalled)('with a PBX', () => {
  let pbx: Pbx

  beforeAll(async () => {
    pbx = await startPbx()
    trustPbx(pbx)
  })

  afterAll(() => pbx.stop())

  it.each<SipTransport>(['udp', 'tcp', 'wss'])('registers once over %s, and signs off', async transport => {
    useSipTransportStore.setState({ transport })
    expect(await phone.connect(credentials(pbx.address))).toBe(true)
    await untilTold('registered')
    const bindings = await pbx.bindings('100')
    expect(bindings).toHaveLength(1)
    expect(bindings[0]?.contact).toContain(`;transport=${transport};marnu=desktop`)
    if (transport !== 'wss') expect(endOf(bindings[0]?.contact)).toBe(endOf(bindings[0]?.received))
    await phone.disconnect()
    expect(await pbx.bindings('100')).toEqual([])
    expect(told).toEqual(['registered', 'lost'])
  })

  it('gives the PBX the address that it saw, in place of the first', async () => {
    const road = await startRoad(pbx)
    try {
      await phone.connect(credentials(road.address))
      await untilTold('registered')
      await vi.waitFor(async () => {
        const [binding, ...others] = await pbx.bindings('100')
        expect(others).toEqual([])
        expect(endOf(binding?.contact)).toBe(endOf(binding?.received))
        expect(endOf(binding?.contact)).toContain(`${road.address}:`)
      }, patient)
      await phone.disconnect()
      expect(await pbx.bindings('100')).toEqual([])
    } finally {
      road.stop()
    }
  })

  it('ends with the last wish when users and transports change quickly', async () => {
    const first = phone.connect(credentials(pbx.address, '101'))
    void phone.disconnect()
    useSipTransportStore.setState({ transport: 'tcp' })
    const second = phone.connect(credentials(pbx.address, '102'))
    void phone.disconnect()
    const third = phone.connect(credentials(pbx.address, '103'))
    expect(await Promise.all([first, second, third])).toEqual([false, false, true])
    await untilTold('registered')

    // Without a disconnect the new agent takes the place of the old one.
    const fourth = phone.connect(credentials(pbx.address, '104'))
    const fifth = phone.connect(credentials(pbx.address, '105'))
    expect(await Promise.all([fourth, fifth])).toEqual([false, true])
    await untilTold('registered', 'lost', 'registered')
    expect(await pbx.bindings('105')).toHaveLength(1)
    for (const extension of ['101', '102', '103', '104']) expect(await pbx.bindings(extension)).toEqual([])
  })

  it('registers again by itself when the PBX was gone, also from the start', async () => {
    useSipTransportStore.setState({ transport: 'tcp' })
    await pbx.halt()
    expect(await phone.connect(credentials(pbx.address))).toBe(false)
    await pbx.restart()
    await untilTold('registered')

    // A call that is up is left alone: the host brings the link back, and then one REGISTER suffices.
    vi.spyOn(phone.calls, 'hasSession').mockReturnValue(true)
    logged = []
    await pbx.restart()
    await untilTold('registered', 'lost', 'registered')
    expect(await pbx.bindings('100')).toHaveLength(1)
    expect(logged.join()).not.toContain('Scheduling reconnect')
  })

  it('takes a wrong password for an answer', async () => {
    await phone.connect(credentials(pbx.address, '100', 'wrong'))
    await untilTold('refused')
  })
})

describe('with a registrar that follows a script', () => {
  let registrar: ScriptedPeer

  beforeEach(async () => {
    registrar = await startScriptedPeer()
    // Time stands still unless the test lets it pass.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
    await phone.connect(credentials(registrar.address))
  })

  afterEach(async () => {
    registrar.obey()
    await phone.disconnect()
    registrar.stop()
  })

  const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000)

  it('registers although the first datagram is lost', async () => {
    const lost = await registrar.next()
    pass(0.5)
    const repeated = await registrar.next()
    expect(repeated.text).toBe(lost.text)
    accept(repeated)
    await untilTold('registered')
  })

  it('is not put off by a challenge that comes twice', async () => {
    const first = await registrar.next()
    const challenge = () =>
      first.answer('401 Unauthorized', 'WWW-Authenticate: Digest realm="pbx", nonce="n", qop="auth"')
    challenge()
    const second = await registrar.next()
    challenge()
    accept(second)
    await untilTold('registered')
  })

  it('tries again after 1, 2, 4, 8, 16 and then every 30 seconds until it is taken', async () => {
    for (const seconds of [1, 2, 4, 8, 16, 30, 30]) {
      const request = await registrar.next()
      request.answer('503 Maximum Calls In Progress')
      await untilLogged(`Scheduling reconnect in ${seconds * 1000}ms`)
      pass(seconds)
    }
    accept(await registrar.next())
    await untilTold('registered')
  })

  it('tries again over a new link when there was no answer at all', async () => {
    const { text, port } = await registrar.next()
    pass(32)
    await untilLogged('Scheduling reconnect in 1000ms')
    pass(1)
    let request = await registrar.next()
    while (request.text === text) request = await registrar.next()
    expect(request.port).not.toBe(port)
    accept(request)
    await untilTold('registered')
  })

  it('renews the registration, and tries again when that fails', async () => {
    accept(await registrar.next())
    await untilTold('registered')
    pass(540)
    const renewal = await registrar.next()
    renewal.answer('500 Server Error')
    await untilLogged('Scheduling reconnect in 1000ms')
    expect(told).toEqual(['registered', 'lost'])
    pass(1)
    accept(await registrar.next())
    await untilTold('registered', 'lost', 'registered')
  })

  it('renews the registration at once after the computer has slept', async () => {
    accept(await registrar.next())
    await untilTold('registered')
    vi.setSystemTime(Date.now() + 3_600_000)
    pass(15)
    accept(await registrar.next())
  })

  it('does not repeat what the PBX refuses for good', async () => {
    const request = await registrar.next()
    request.answer('403 Forbidden')
    await untilTold('refused')
    pass(3600)
    await phone.disconnect()
    expect(registrar.requests).toHaveLength(1)
  })

  it('signs off also when a REGISTER is still under way', async () => {
    const request = await registrar.next()
    const leaving = phone.disconnect()
    accept(request)
    const farewell = await registrar.next()
    expect(farewell.header('Contact')).toMatch(/;expires=0$/)
    accept(farewell)
    await leaving
    expect(told).toEqual([])
  })
})

/** "address:port" of a SIP URI. */
function endOf(uri: string | undefined): string | undefined {
  return /([\d.]+:\d+)(?:;|$)/.exec(uri ?? '')?.[1]
}
