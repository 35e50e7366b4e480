import type { DesktopBridge, HostMessages } from '@/app/bridge/messages'
import { bridge } from '@/core/bridge'
import { getCompanyCountry, toDialNumber } from '@/features/sms/phoneNumberText'
import {
  type ActiveCall,
  resolveOutboundFrom,
  useActiveCallsStore,
} from '@/features/softphone/activeCallsStore'

/** What the host's call window and tray show: a supervisor who listens in is no call. */
function shownCalls(calls: readonly ActiveCall[]): ActiveCall[] {
  return calls.filter(call => !call.isMonitor && call.state !== 'ended')
}

/** The host's part in calling: links with numbers, the buttons of the call window, the list of live calls. Returns its undo. */
export function serveHostCalls(): () => void {
  if (!bridge) return () => {}
  const host = bridge
  const store = useActiveCallsStore.getState
  let isFullScreen = false
  let shown = 0

  const sync = () => {
    const calls = shownCalls(store().calls)
    host.send('active-calls-sync', calls)
    if (calls.length !== shown && calls.length > 0 && !isFullScreen) host.send('show-call-window')
    shown = calls.length
  }
  const forward = <M extends keyof HostMessages>(message: M, act: (payload: HostMessages[M]) => unknown) =>
    host.on(message, payload => void act(payload))

  const endings = [
    forward('answer-call', id => store().answerCall(id)),
    forward('reject-call', id => store().rejectCall(id)),
    forward('hangup-call', id => store().hangupCall(id)),
    forward('toggle-hold', id => store().toggleHold(id)),
    forward('toggle-mute', id => store().toggleMute(id)),
    forward('send-dtmf', ({ callId, tone }) => store().sendDTMF(callId, tone)),
    forward('transfer-call', ({ callId, extension }) => store().transferCall(callId, extension)),
    forward('deflect-call', ({ callId, extension }) => store().deflectCall(callId, extension)),
    forward('fullscreen-state-changed', value => {
      isFullScreen = value
      // The window comes back for calls that the page has shown meanwhile.
      if (!value && shown > 0) host.send('show-call-window')
    }),
    useActiveCallsStore.subscribe((now, before) => {
      if (now.calls !== before.calls) sync()
    }),
    serveDialLinks(host),
  ]
  return () => {
    for (const end of endings) end()
  }
}

/** Dials the number of a `tel:` link; without a number to call from nothing happens. */
async function dialLink(link: string): Promise<void> {
  const number = toDialNumber(link, getCompanyCountry())
  const from = resolveOutboundFrom(number)
  if (from) await useActiveCallsStore.getState().makeCall(number, from)
}

/** Until the phone is registered the host keeps the number: nobody listens for it yet. */
function serveDialLinks(host: DesktopBridge): () => void {
  let end = useActiveCallsStore.subscribe(begin)
  begin(useActiveCallsStore.getState())
  return () => end()

  function begin({ isConnected }: { isConnected: boolean }) {
    if (!isConnected) return
    end()
    end = host.on('dial-number', number => void dialLink(number))
    host.invoke('get-pending-dial').then(
      number => {
        if (number) void dialLink(number)
      },
      () => {},
    )
  }
}
