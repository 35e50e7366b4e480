import * as Sentry from '@sentry/browser'
import { toast } from 'sonner'
import { appBus } from '@/core/appBus'
import { useAuthStore } from '@/core/session/session'
import { useNotificationSoundStore } from '@/core/sound/notificationSounds'
import { useUsersStore } from '@/features/directory/usersStore'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'
import { useMediaDevicesStore } from '@/features/softphone/mediaDevicesStore'
import { getSipService } from '@/features/softphone/sip/sipAgent'
import {
  buildSipServerUrl,
  type SipTransport,
  useSipTransportStore,
} from '@/features/softphone/sip/sipTransportStore'
import {
  formatTranscriptForCopy,
  useLiveTranscriptStore,
} from '@/features/softphone/transcript/liveTranscriptStore'

export {
  appBus,
  formatTranscriptForCopy,
  getSipService,
  useActiveCallsStore,
  useLiveTranscriptStore,
  useMediaDevicesStore,
  usePhoneStore,
  useUsersStore,
}

// Nobody is signed in. Once that is known the phone goes off the PBX: on a busy machine after it has registered.
const session = useAuthStore.persist
if (!session.hasHydrated()) await new Promise(session.onFinishHydration)

/** What would have gone to the error reporter, as "module op message". */
export const reports: string[] = []
Sentry.init({
  dsn: 'http://key@127.0.0.1/1',
  defaultIntegrations: false,
  beforeSend({ tags, exception }) {
    reports.push([tags?.module, tags?.op, exception?.values?.[0]?.value].join(' '))
    return null
  },
})

const { play, pause } = HTMLMediaElement.prototype
const files = new Set<HTMLMediaElement>()
HTMLMediaElement.prototype.play = function () {
  if (!this.srcObject) files.add(this)
  return play.call(this)
}
HTMLMediaElement.prototype.pause = function () {
  files.delete(this)
  pause.call(this)
}

/** Whether the sound of an incoming call is on. */
export const rings = () => files.size > 0

/** What the user was told, as "title: description". */
export const toasts = () =>
  toast.getToasts().map(told => ('title' in told ? `${told.title}: ${told.description}` : ''))

/** Registers as the signed-in user's phone does. */
export function connect(domain: string, extension: string, transport: SipTransport): Promise<boolean> {
  // They would take the test's steady tone for noise.
  useMediaDevicesStore.getState().set({ noiseSuppression: false, echoCancellation: false })
  useSipTransportStore.getState().set({ transport })
  useNotificationSoundStore.getState().setCustomFile('incomingCall', 'ring', 'ring.wav')
  const sipServer = buildSipServerUrl(domain)
  return useActiveCallsStore.getState().connect({ extension, domain, password: 'secret', sipServer })
}

let meter: { callId: string; context: AudioContext; analyser: AnalyserNode } | undefined

/** Whether the page gets a voice from the other side of that call right now. */
export async function hears(callId: string): Promise<boolean> {
  const stream = getSipService().calls.getRemoteStream(callId)
  if (!stream) return false
  if (meter?.callId !== callId) {
    void meter?.context.close()
    const context = new AudioContext()
    const analyser = context.createAnalyser()
    context.createMediaStreamSource(stream).connect(analyser)
    meter = { callId, context, analyser }
  }
  const samples = new Float32Array(meter.analyser.fftSize)
  meter.analyser.getFloatTimeDomainData(samples)
  return samples.some(sample => Math.abs(sample) > 0.05)
}
