import { SipTransport } from '@/app/sip-transport/sipTransport'
import type { DesktopBridge, SipLinkReport } from '@/bridge/messages'

type Generic = 'send' | 'invoke' | 'on'
type Sip = 'sipConnect' | 'sipSend' | 'sipDisconnect' | 'onSipRx' | 'onSipState'

/**
 * The page's bridge with the host's real link to the PBX, both in the test's own process:
 *
 *     vi.mock(import('@/core/desktop/bridge'), async () => (await import('@/test/pbx/hostBridge')).hostBridge())
 */
export function hostBridge(): { bridge: DesktopBridge } {
  const reports = new Set<(report: SipLinkReport) => void>()
  const messages = new Set<(message: string) => void>()
  // As between two processes, nothing arrives within the call that sends it.
  const deliver = <T>(listeners: Set<(payload: T) => void>, payload: T) =>
    queueMicrotask(() => {
      for (const listener of [...listeners]) listener(payload)
    })
  const subscribe = <T>(listeners: Set<T>, listener: T) => {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }
  const transport = new SipTransport<'page'>({
    sendReport: (_, report) => deliver(reports, report),
    sendMessage: (_, message) => deliver(messages, message),
  })
  const bridge: Pick<DesktopBridge, Generic | Sip> = {
    // The rest of the host is not there.
    send: () => {},
    invoke: () => Promise.reject(new Error('Only the link to the PBX answers here')),
    on: () => () => {},

    sipConnect: async server => transport.connect('page', server),
    sipSend: async message => transport.send('page', message),
    sipDisconnect: () => transport.disconnect('page'),
    onSipRx: listener => subscribe(messages, listener),
    onSipState: listener => subscribe(reports, listener),
  }
  return { bridge: bridge as DesktopBridge }
}
