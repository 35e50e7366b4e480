import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { bridge } from '@/core/desktop/bridge'
import { persistOptions } from '@/core/persistedStore'

export type SipTransport = 'udp' | 'tcp' | 'wss'

interface SipTransportState {
  transport: SipTransport
  set(changes: Partial<Pick<SipTransportState, 'transport'>>): void
}

const ports: Record<SipTransport, number> = { udp: 45679, tcp: 45679, wss: 7443 }

/** How the user wants the phone to reach the PBX. */
export const useSipTransportStore = create<SipTransportState>()(
  persist(
    set => ({ transport: 'udp', set: changes => set(changes) }),
    persistOptions({
      name: 'marnu-sip-transport',
      version: 2,
      partialize: ({ transport }) => ({ transport }),
      migrate: kept => ({ transport: (kept as Partial<SipTransportState> | null)?.transport ?? 'udp' }),
    }),
  ),
)

/** Only the host can open UDP and TCP sockets. */
export function canUseRawSocketTransport(): boolean {
  return bridge !== undefined
}

/** A browser has WebSockets alone; the choice stays stored for the desktop program. */
function usableTransport(): SipTransport {
  return canUseRawSocketTransport() ? useSipTransportStore.getState().transport : 'wss'
}

export function buildSipServerUrl(domain: string): string {
  const transport = usableTransport()
  return `${transport}://${domain}:${ports[transport]}`
}

/** Over UDP and TCP the PBX speaks plain RTP, which a page cannot. */
export function isMediaRelayEnabled(): boolean {
  return usableTransport() !== 'wss'
}
