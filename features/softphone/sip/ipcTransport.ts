import { EmitterImpl, type Transport, TransportState } from 'sip.js'
import type { SipLinkReport } from '@/bridge/messages'
import { bridge } from '@/core/desktop/bridge'
import { messageOf } from '@/core/messageOf'
import { UdpRetransmission } from './udpRetransmission'

export type TransportName = 'UDP' | 'TCP' | 'TLS' | 'WS' | 'WSS'

const names: Record<string, TransportName> = {
  udp: 'UDP',
  sip: 'UDP',
  tcp: 'TCP',
  tls: 'TLS',
  sips: 'TLS',
  ws: 'WS',
}

export function transportNameOf(server: string): TransportName {
  return names[/^\w+(?=:\/\/)/.exec(server)?.[0].toLowerCase() ?? ''] ?? 'WSS'
}

const NO_BRIDGE = 'The desktop bridge is missing, and this transport needs it'

/**
 * The SIP stack's transport where the host holds the socket. The stack's contract
 * speaks of connecting on request only, but the host's link also comes back by
 * itself: then `onConnect` is called although nobody asked.
 */
export class IpcTransport implements Transport {
  onConnect: (() => void) | undefined
  onDisconnect: ((error?: Error) => void) | undefined
  onMessage: ((message: string) => void) | undefined

  readonly server: string
  readonly protocol: TransportName
  readonly stateChange = new EmitterImpl<TransportState>()
  /** This side's end of the host's socket. */
  local: SipLinkReport['local'] = null
  /** The host took the address: from then on it reopens the link by itself. */
  isKeptByHost = false

  private currentState = TransportState.Disconnected
  private connecting: PromiseWithResolvers<void> | undefined
  private disconnecting: PromiseWithResolvers<void> | undefined
  private unsubscribe: (() => void) | undefined
  private readonly retransmission: UdpRetransmission | undefined

  constructor(_logger: unknown, options: { server: string }) {
    this.server = options.server
    this.protocol = transportNameOf(options.server)
    if (this.protocol === 'UDP') {
      this.retransmission = new UdpRetransmission(message => {
        if (this.isConnected()) bridge?.sipSend(message).catch(() => {})
      })
    }
  }

  get state(): TransportState {
    return this.currentState
  }

  isConnected(): boolean {
    return this.currentState === TransportState.Connected
  }

  connect(): Promise<void> {
    if (this.isConnected()) return Promise.resolve()
    if (this.connecting) return this.connecting.promise
    if (this.currentState === TransportState.Disconnecting) {
      return Promise.reject(new Error('Transport is disconnecting'))
    }
    if (!bridge) return Promise.reject(new Error(NO_BRIDGE))

    this.subscribe()
    const connecting = Promise.withResolvers<void>()
    this.connecting = connecting
    this.enter(TransportState.Connecting)
    bridge.sipConnect(this.server).then(
      reply => {
        if (!reply.ok)
          return this.refuse(connecting, new Error(reply.error || 'SIP transport refused to connect'))
        if (reply.localAddress && reply.localPort) {
          this.local = { address: reply.localAddress, port: reply.localPort }
        }
      },
      error => this.refuse(connecting, error),
    )
    return connecting.promise
  }

  disconnect(): Promise<void> {
    if (this.currentState === TransportState.Disconnected) return Promise.resolve()
    if (this.disconnecting) return this.disconnecting.promise

    const { connecting } = this
    const disconnecting = Promise.withResolvers<void>()
    this.connecting = undefined
    this.disconnecting = disconnecting
    this.isKeptByHost = false
    this.enter(TransportState.Disconnecting)
    connecting?.reject(new Error('Transport is disconnecting'))
    try {
      bridge?.sipDisconnect()
    } catch (error) {
      console.error('[IpcTransport] sipDisconnect IPC failed:', messageOf(error))
      this.linkClosed(null)
    }
    return disconnecting.promise
  }

  async dispose(): Promise<void> {
    await this.disconnect().catch(() => {})
    this.retransmission?.stop()
    this.unsubscribe?.()
    this.unsubscribe = undefined
  }

  async send(message: string): Promise<void> {
    if (!this.isConnected()) throw new Error(`Transport not connected (state=${this.currentState})`)
    if (!bridge) throw new Error(NO_BRIDGE)
    const stopRepeating = this.retransmission?.sent(message)
    try {
      const reply = await bridge.sipSend(message)
      if (!reply.ok) throw new Error(reply.error || 'SIP message not delivered')
    } catch (error) {
      stopRepeating?.()
      throw error
    }
  }

  private subscribe(): void {
    if (this.unsubscribe || !bridge) return
    const endMessages = bridge.onSipRx(message => this.receive(message))
    const endReports = bridge.onSipState(report => this.follow(report))
    this.unsubscribe = () => {
      endMessages()
      endReports()
    }
  }

  private receive(message: string): void {
    if (this.retransmission?.received(message) === false) return
    guarded('onMessage handler', () => this.onMessage?.(message))
  }

  private follow({ state, error, local }: SipLinkReport): void {
    if (local) this.local = local
    if (state === 'Connected') this.linkOpened()
    else if (state === 'Disconnected') this.linkClosed(error)
    else if (state === 'Connecting') this.isKeptByHost = true
  }

  private linkOpened(): void {
    if (this.isConnected() || this.currentState === TransportState.Disconnecting) return
    const { connecting } = this
    this.connecting = undefined
    this.isKeptByHost = true
    this.enter(TransportState.Connected)
    connecting?.resolve()
    guarded('onConnect', () => this.onConnect?.())
  }

  private linkClosed(reason: string | null): void {
    const { currentState, connecting, disconnecting } = this
    this.connecting = undefined
    this.disconnecting = undefined
    this.enter(TransportState.Disconnected)
    // A call may go on over the next link; a registration names the socket that is gone.
    this.retransmission?.stop('REGISTER')
    connecting?.reject(new Error(reason ?? 'Transport failed to connect'))
    disconnecting?.resolve()
    if (currentState === TransportState.Connected) {
      guarded('onDisconnect', () => this.onDisconnect?.(new Error(reason ?? 'Transport disconnected')))
    } else if (currentState === TransportState.Disconnecting) {
      guarded('onDisconnect', () => this.onDisconnect?.())
    }
  }

  /** The host sends no report about a connect that it refused. */
  private refuse(connecting: PromiseWithResolvers<void>, error: unknown): void {
    if (this.connecting !== connecting) return
    this.connecting = undefined
    this.isKeptByHost = false
    this.enter(TransportState.Disconnected)
    connecting.reject(error)
  }

  private enter(state: TransportState): void {
    if (this.currentState === state) return
    this.currentState = state
    this.stateChange.emit(state)
  }
}

function guarded(what: string, callback: () => void): void {
  try {
    callback()
  } catch (error) {
    console.error(`[IpcTransport] ${what} threw:`, messageOf(error))
  }
}
