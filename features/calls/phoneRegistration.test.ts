import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Company, Profile } from '@/core/services/records'
import { useAuthStore } from '@/core/session/session'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'
import { type SipTransport, useSipTransportStore } from '@/features/softphone/sip/sipTransportStore'
import { isPbxInstalled, type Pbx, startPbx } from '@/test/pbx/pbx'
import { keepPhoneRegistered } from './phoneRegistration'

vi.mock(import('@/core/desktop/bridge'), async () => (await import('@/test/pbx/hostBridge')).hostBridge())

/** How long a busy machine may take. */
const PATIENCE = 30_000

describe.skipIf(!isPbxInstalled)('the phone of the signed-in user', { timeout: PATIENCE }, () => {
  let pbx: Pbx

  beforeAll(async () => {
    pbx = await startPbx()
  })
  afterAll(() => pbx.stop())
  beforeEach(() => {
    for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  })

  afterEach(() => {
    vi.useRealTimers()
    useAuthStore.getState().logout()
  })

  const signIn = (sipExtension: string, changes: Partial<Profile> = {}) => {
    const companies = [{ sipDomain: pbx.address } as Company]
    const user = { uuid: sipExtension, sipExtension, sipPassword: 'secret', companies, ...changes }
    useAuthStore.getState().login(user as Profile, 'token')
  }

  /** The one binding that each extension should have, by its transport. */
  const expectPhones = (phones: Record<string, SipTransport | undefined>) =>
    vi.waitFor(async () => {
      for (const [extension, transport] of Object.entries(phones)) {
        const bindings = await pbx.bindings(extension)
        expect(bindings.map(({ contact }) => /transport=(\w+)/.exec(contact)?.[1])).toEqual(
          transport ? [transport] : [],
        )
      }
    }, PATIENCE)

  it('follows sign-in, the choice of transport, sign-out and the next user', async () => {
    const end = keepPhoneRegistered()
    // As an earlier run has left it: the password may have changed since.
    const companies = [{ sipDomain: pbx.address }]
    const user = { uuid: '100', sipExtension: '100', sipPassword: 'old', companies } as Profile
    useAuthStore.setState({ isLoggedIn: true, user })
    expect(useActiveCallsStore.getState().isConnecting).toBe(false)
    signIn('100')
    await expectPhones({ 100: 'udp' })

    useSipTransportStore.getState().set({ transport: 'tcp' })
    useSipTransportStore.getState().set({ transport: 'udp' })
    useSipTransportStore.getState().set({ transport: 'tcp' })
    await expectPhones({ 100: 'tcp' })

    useAuthStore.getState().logout()
    signIn('101', { companies: [], ownedCompanies: [{ sipDomain: pbx.address } as Company] })
    await expectPhones({ 100: undefined, 101: 'tcp' })

    // The frame with the provider goes before the sign-out and comes after the next sign-in.
    end()
    useAuthStore.getState().logout()
    signIn('102')
    const endAgain = keepPhoneRegistered()
    await expectPhones({ 101: undefined, 102: 'tcp' })
    endAgain()
    useAuthStore.getState().logout()
    await expectPhones({ 102: undefined })
  })

  it('shows why it does not register', async () => {
    const end = keepPhoneRegistered()
    signIn('100', { sipPassword: 'wrong' })
    await vi.waitFor(
      () =>
        expect(useActiveCallsStore.getState()).toMatchObject({
          isConnecting: false,
          connectionError: 'Failed to connect to SIP server',
        }),
      PATIENCE,
    )
    end()
  })

  it('shows a lost registration only when it lasts', async () => {
    useSipTransportStore.getState().set({ transport: 'tcp' })
    const end = keepPhoneRegistered()
    signIn('100')
    await vi.waitFor(() => expect(useActiveCallsStore.getState().isConnected).toBe(true), PATIENCE)
    const shown: boolean[] = []
    let onShown = () => {}
    const endWatching = useActiveCallsStore.subscribe(({ isConnected }) => {
      shown.push(isConnected)
      onShown()
    })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
    const lose = async () => {
      const lost = new Promise<void>(resolve =>
        vi.mocked(console.log).mockImplementation(text => {
          if (String(text).includes('Transport disconnected')) resolve()
        }),
      )
      await pbx.halt()
      await lost
    }

    await lose()
    await pbx.restart()
    const again = new Promise<void>(resolve => {
      onShown = resolve
    })
    vi.advanceTimersByTime(1500)
    await again
    vi.advanceTimersByTime(3000)
    expect(shown).toEqual([true])

    await lose()
    vi.advanceTimersByTime(3000)
    expect(shown).toEqual([true, false])
    endWatching()
    end()
  })
})
