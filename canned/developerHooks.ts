import type { UserPresence } from '@/features/directory/presence'
import type { ActiveCall } from '@/features/softphone/activeCall'
import type { MonitorMode } from '@/features/softphone/monitorModes'
import { MAIN_LINE, MOCK_COMPANY } from './data/company'
import { MOCK_CONTACTS } from './data/contacts'
import { legOf, mockCallLegs } from './data/liveCalls'
import { MOCK_TEAM } from './data/team'

interface MonitorOptions {
  mode?: MonitorMode
  audioMuted?: boolean
}

/** Each stages something that canned answers cannot give, by writing into the stores alone. */
const hooks = {
  async startCall() {
    const store = await activeCalls()
    const answerTime = secondsAgo(78)
    const call = contactCall(1, 'purple', 'mock-call-1', 'mock-sess-1')
    store._addCall({ ...call, state: 'active', startTime: answerTime, answerTime, duration: 78 })
    store.setFocusedCallId(call.id)
    store.setCallsWindowOpen(true)
  },

  async startIncoming() {
    const store = await activeCalls()
    store._addCall(contactCall(2, 'blue', 'mock-call-2', 'mock-sess-2'))
    store.setIncomingBarExpanded(true)
    store.setCallsWindowOpen(true)
  },

  async endCall() {
    const store = await activeCalls()
    store._removeCall('mock-call-1')
    store._removeCall('mock-call-2')
  },

  async seedTeam() {
    const [phone, { usePresenceStore }, { useActiveCallsMonitorStore }] = await Promise.all([
      activeCalls(),
      import('@/features/directory/presence'),
      import('@/features/team/activeCallsMonitorStore'),
    ])
    phone._setConnectionState(true, false, null)
    usePresenceStore.getState().setSnapshot(teamPresence())
    useActiveCallsMonitorStore.getState().setSnapshot(mockCallLegs())
  },

  /** Listens to member 2, who talks to contact 1. */
  async startMonitor({ mode = 'operator', audioMuted = false }: MonitorOptions = {}) {
    const store = await activeCalls()
    const { firstName, lastName, uuid: memberUuid } = MOCK_TEAM[1]!
    const uuid = legOf(2)
    store._addCall({
      id: 'mock-monitor-1',
      sessionId: 'mock-sess-m1',
      direction: 'outbound',
      state: 'active',
      remoteNumber: `*33${uuid}`,
      remoteName: `${firstName} ${lastName}`,
      localNumber: '1001',
      startTime: secondsAgo(32),
      answerTime: secondsAgo(30),
      duration: 30,
      isMuted: false,
      isOnHold: false,
      isMonitor: true,
      monitorSide: 'agent',
      monitorMode: mode,
      monitorAudioMuted: audioMuted,
      monitorTarget: {
        uuid,
        memberUuid,
        callerNumber: MOCK_CONTACTS[0]!.cid,
        destinationNumber: MAIN_LINE,
        direction: 'inbound',
        answeredAt: secondsAgo(244).getTime(),
      },
    })
  },

  async seedTranscript() {
    const { useLiveTranscriptStore } = await import('@/features/softphone/transcript/liveTranscriptStore')
    useLiveTranscriptStore.setState({
      status: 'live',
      callId: 'mock-monitor-1',
      startedAt: secondsAgo(45).getTime(),
      segments: [
        { id: 9001, at: 4000, text: 'Larkfield Supply, this is Marcus. How can I help you?' },
        { id: 9002, at: 12_500, text: 'Hi, our delivery has been standing still for three days.' },
        { id: 9003, at: 21_000, text: 'I am sorry. Could you give me the order number?' },
      ],
      interim: 'Yes, that is four seven',
      error: null,
    })
  },

  async endMonitor() {
    const store = await activeCalls()
    store._removeCall('mock-monitor-1')
  },
}

const activeCalls = async () =>
  (await import('@/features/softphone/activeCallsStore')).useActiveCallsStore.getState()

const secondsAgo = (seconds: number) => new Date(Date.now() - seconds * 1000)

/** Four members are online, the others away, not to be disturbed and offline. */
function teamPresence(): UserPresence[] {
  const others = {
    5: { status: 'away', lastSeen: secondsAgo(600).toISOString() },
    6: { status: 'dnd', lastSeen: null },
    7: { status: 'offline', lastSeen: secondsAgo(7200).toISOString() },
  } as const
  return MOCK_TEAM.map(({ id, uuid }) => ({
    userUuid: uuid,
    ...(others[id as keyof typeof others] ?? { status: 'online', lastSeen: null }),
  }))
}

/** One of the canned contacts calls the main line. */
function contactCall(contact: number, companyColor: string, id: string, sessionId: string): ActiveCall {
  const { cid, firstName, lastName, companyName } = MOCK_CONTACTS[contact - 1]!
  return {
    id,
    sessionId,
    direction: 'inbound',
    state: 'incoming',
    remoteNumber: cid,
    remoteName: `${firstName} ${lastName}`,
    companyName,
    companyColor,
    localNumber: MAIN_LINE,
    localPhoneName: 'Main line',
    localCompanyName: MOCK_COMPANY.name,
    localCompanyColor: MOCK_COMPANY.color,
    startTime: new Date(),
    duration: 0,
    isMuted: false,
    isOnHold: false,
  }
}

type Hook = (options?: MonitorOptions) => Promise<void>

/** Puts `__marnuMock` on the window, for the console. */
export function installDeveloperHooks(): void {
  const quietly = (hook: Hook) => (options?: MonitorOptions) => void hook(options).catch(() => {})
  const operations = Object.entries(hooks).map(([name, hook]) => [name, quietly(hook)])
  Object.assign(globalThis, { __marnuMock: Object.fromEntries(operations) })
}
