/** What came in at any address of the service, and what a test wants done with the next of it. */

export interface RoutePattern {
  method: string
  path: RegExp
}

/** Reads "PATCH /api/users/:id"; each name stands for one part of the path. */
export function parseRoute(route: string): RoutePattern {
  const [method = '', path = ''] = route.split(' ')
  return { method, path: new RegExp(`^${path.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`) }
}

/** The named parts, or null when the route is another. */
export function matchRoute({ method, path }: RoutePattern, askedMethod: string, askedPath: string) {
  const match = method === askedMethod ? path.exec(askedPath) : null
  if (!match) return null
  return Object.fromEntries(
    Object.entries(match.groups ?? {}).map(([name, part]) => [name, decodeURIComponent(part)]),
  )
}

export interface SeenRequest {
  /** Key of the address in the deployment settings, such as "chatApiUrl". */
  service: string
  method: string
  path: string
  query: URLSearchParams
  // biome-ignore lint/suspicious/noExplicitAny: tests read the fields they expect
  body: any
  token: string | null
  /** Uuid of the member who asked, null without a valid token. */
  user: string | null
}

export type Intervention =
  | { kind: 'refuse'; status: number; body: unknown }
  | { kind: 'drop' }
  | { kind: 'hold'; released: Promise<void>; ready: () => void }

export interface HeldAnswer {
  /** Resolves when the request has been carried out and its events are sent: only the answer waits. */
  ready: Promise<void>
  release(): void
}

// biome-ignore lint/suspicious/noExplicitAny: whoever listens knows what the route answers
type Listener = (request: SeenRequest, answer: any) => void

export class Traffic {
  /** Every request since the start, oldest first. */
  readonly requests: SeenRequest[] = []
  /** A service that runs for days forgets the oldest. */
  remembered = Number.POSITIVE_INFINITY
  readonly #listeners: { pattern: RoutePattern; listener: Listener }[] = []
  readonly #planned: { pattern: RoutePattern; intervention: Intervention }[] = []
  readonly #waiting = new Set<() => void>()

  /** Writes a request down and takes the first intervention planned for it. */
  note(request: SeenRequest): Intervention | undefined {
    this.requests.push(request)
    if (this.requests.length > this.remembered) this.requests.shift()
    for (const check of this.#waiting) check()
    const index = this.#planned.findIndex(({ pattern }) => matchRoute(pattern, request.method, request.path))
    return index < 0 ? undefined : this.#planned.splice(index, 1)[0]!.intervention
  }

  /** Hears of each request to a route, such as "POST /api/messages", that was carried out. */
  on(route: string, listener: Listener): void {
    this.#listeners.push({ pattern: parseRoute(route), listener })
  }

  /** A request was carried out, and its events are sent. */
  tell(request: SeenRequest, answer: unknown): void {
    for (const { pattern, listener } of this.#listeners) {
      if (matchRoute(pattern, request.method, request.path)) listener(request, answer)
    }
  }

  /** The requests of a route, such as "POST /api/messages". */
  to(route: string): SeenRequest[] {
    const pattern = parseRoute(route)
    return this.requests.filter(({ method, path }) => matchRoute(pattern, method, path))
  }

  /** Resolves with the request of that number to a route, also when it came earlier. */
  async arrival(route: string, number = 1): Promise<SeenRequest> {
    return new Promise(resolve => {
      const check = () => {
        const request = this.to(route)[number - 1]
        if (!request) return
        this.#waiting.delete(check)
        resolve(request)
      }
      this.#waiting.add(check)
      check()
    })
  }

  refuse(route: string, status: number, body: unknown = {}): void {
    this.#plan(route, { kind: 'refuse', status, body })
  }

  /** Breaks the connection instead of answering. */
  drop(route: string): void {
    this.#plan(route, { kind: 'drop' })
  }

  /** Keeps back the answer, so that events and later answers overtake it. */
  hold(route: string): HeldAnswer {
    const released = Promise.withResolvers<void>()
    const ready = Promise.withResolvers<void>()
    this.#plan(route, { kind: 'hold', released: released.promise, ready: ready.resolve })
    return { ready: ready.promise, release: released.resolve }
  }

  #plan(route: string, intervention: Intervention): void {
    this.#planned.push({ pattern: parseRoute(route), intervention })
  }
}
