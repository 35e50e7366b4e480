import type { ActiveCall } from '@/features/softphone/activeCall'
import { MAIN_LINE } from './data/company'
import { MOCK_CONTACTS } from './data/contacts'

/** Each stages something that canned answers cannot give, by writing into the stores alone. */
const hooks = {
  async startCall() {
    const store = await activeCalls()
    const call = callFrom(1, 'purple', { id: 'mock-call-1', sessionId: 'mock-sess-1', state: 'active' })
    const startTime = secondsAgo(78)
    store._addCall({ ...call, startTime, answerTime: startTime, duration: 78 })
    store.setFocusedCallId(call.id)
    store.setCallsWindowOpen(true)
  },

  async startIncoming() {
    const store = await activeCalls()
    store._addCall(callFrom(2, 'blue', { id: 'mock-call-2', sessionId: 'mock-sess-2', state: 'incoming' }))
    store.setIncomingBarExpanded(true)
    store.setCallsWindowOpen(true)
  },

  async endCall() {
    const store = await activeCalls()
    store._removeCall('mock-call-1')
    store._removeCall('mock-call-2')
  },
}

const activeCalls = async () =>
  (await import('@/features/softphone/activeCallsStore')).useActiveCallsStore.getState()

const secondsAgo = (seconds: number) => new Date(Date.now() - seconds * 1000)

/** An inbound call of one of the canned contacts on the main line. */
function callFrom(
  contact: number,
  companyColor: string,
  call: Pick<ActiveCall, 'id' | 'sessionId' | 'state'>,
): ActiveCall {
  const { cid, firstName, lastName, companyName } = MOCK_CONTACTS[contact - 1]!
  return {
    ...call,
    direction: 'inbound',
    remoteNumber: cid,
    remoteName: `${firstName} ${lastName}`,
    companyName,
    companyColor,
    localNumber: MAIN_LINE,
    localPhoneName: 'Main line',
    startTime: new Date(),
    duration: 0,
    isMuted: false,
    isOnHold: false,
  }
}

/** Puts `__marnuMock` on the window, for the console. */
export function installDeveloperHooks(): void {
  const quietly = (hook: (options?: object) => Promise<void>) => (options?: object) =>
    void hook(options).catch(() => {})
  const operations = Object.entries(hooks).map(([name, hook]) => [name, quietly(hook)])
  Object.assign(window, { __marnuMock: Object.fromEntries(operations) })
}
