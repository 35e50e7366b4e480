import type { Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import type { Sessions } from './sessions.ts'

export interface Connection {
  user: string
  token: string
}

type Listener = (user: string, payload: unknown) => void

/** One of the three sockets: who is connected, and what is sent to whom. */
export class Realtime {
  /** Connections opened since the start. */
  opened = 0
  /** Connections refused since the start. */
  refused = 0
  readonly #server: Server
  readonly #refusals: string[] = []
  readonly #listeners = new Map<string, Listener>()
  readonly #changes = new Set<() => void>()
  #isDown = false

  constructor(http: HttpServer, sessions: Sessions) {
    this.#server = new Server(http, { transports: ['websocket'], serveClient: false, cors: { origin: true } })
    this.#server.use((socket, next) => {
      const token = String(socket.handshake.auth.token ?? '')
      const user = sessions.userOf(token)
      const refusal = this.#isDown ? 'down' : (this.#refusals.shift() ?? (user ? undefined : 'jwt expired'))
      socket.data = { user: user?.uuid, token }
      if (refusal) this.refused++
      next(refusal ? new Error(refusal) : undefined)
      if (refusal) this.#changed()
    })
    this.#server.on('connection', socket => {
      const { user } = socket.data
      this.opened++
      socket.onAny((event, payload) => {
        // As with a request, one that makes no sense must not end the service.
        try {
          this.#listeners.get(event)?.(user, payload)
        } catch (error) {
          console.error(`[service] "${event}" failed:`, error)
        }
      })
      // Its room is left by now, so the last connection of a member counts as gone.
      socket.on('disconnect', () => {
        this.#listeners.get('disconnect')?.(user, undefined)
        this.#changed()
      })
      this.#listeners.get('connection')?.(user, undefined)
      this.#changed()
    })
  }

  get connections(): Connection[] {
    return this.#sockets().map(({ data: { user, token } }) => ({ user, token }))
  }

  /** Hears what the program sends; also "connection" and "disconnect". */
  on(event: string, listener: Listener): void {
    this.#listeners.set(event, listener)
  }

  /** Sends any event: to the members with these uuids, or to everybody. */
  send(event: string, payload?: unknown, users?: readonly string[]): void {
    for (const socket of this.#sockets(users)) socket.emit(event, payload)
  }

  /** Refuses the next connections, whatever their token. */
  refuse(times = 1, message = 'jwt expired'): void {
    for (let i = 0; i < times; i++) this.#refusals.push(message)
  }

  /** Lets nobody in any more, or everybody again. */
  toggle(): void {
    this.#isDown = !this.#isDown
    if (this.#isDown) this.lose()
  }

  /** The service hangs up: the program's socket does not come back by itself. */
  close(users?: readonly string[]): void {
    for (const socket of this.#sockets(users)) socket.disconnect(true)
  }

  /** The connection gets lost: the program's socket reconnects. */
  lose(users?: readonly string[]): void {
    for (const socket of this.#sockets(users)) socket.conn.close()
  }

  /** Resolves as soon as the condition holds; it is looked at whenever somebody comes or goes. */
  until(condition: (realtime: this) => boolean): Promise<void> {
    return new Promise(resolve => {
      const check = () => {
        if (!condition(this)) return
        this.#changes.delete(check)
        resolve()
      }
      this.#changes.add(check)
      check()
    })
  }

  #sockets(users?: readonly string[]): Socket[] {
    const all = [...this.#server.sockets.sockets.values()]
    return users ? all.filter(socket => users.includes(socket.data.user)) : all
  }

  #changed(): void {
    for (const check of this.#changes) check()
  }
}
