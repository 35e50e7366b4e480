import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { createServer as createTlsServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { pipeline } from 'node:stream/promises'
import type { Certificate } from './certificate.ts'
import type { Member } from './directory.ts'
import type { Sessions } from './sessions.ts'
import { matchRoute, parseRoute, type RoutePattern, type Traffic } from './traffic.ts'

// biome-ignore lint/suspicious/noExplicitAny: a body is whatever the program sent; each route reads its own fields
export type Body = Record<string, any>

/** One request on its way through a route. */
export interface Exchange {
  /** The named parts of the route's path. */
  params: Record<string, string>
  query: URLSearchParams
  body: Body
  form: FormData
  path: string
  /** Who asks. */
  user: Member
  token: string | null
  /** What the program or browser calls itself. */
  agent: string
  accepts(type: string): boolean
  /** Sends events once the answer has left, or earlier when a test holds the answer back. */
  afterwards(send: () => void): void
}

export type Handler = (exchange: Exchange) => unknown

/** What a route throws to refuse a request. */
export class Refusal extends Error {
  readonly status: number
  readonly body: unknown

  constructor(status: number, body: unknown) {
    super(`refused with ${status}`)
    this.status = status
    this.body = typeof body === 'string' ? { title: 'An error occurred', detail: body } : body
  }
}

export const notFound = () => new Refusal(404, 'Not Found')

/** A refused field, as forms show it. */
export const invalid = (propertyPath: string, message: string) =>
  new Refusal(422, { detail: `${propertyPath}: ${message}`, violations: [{ propertyPath, message }] })

const takesPlainPatches = ['calendarUrl', 'emailUrl']

interface Route extends RoutePattern {
  handler: Handler
  isOpen: boolean
}

const corsHeaders = (request: IncomingMessage) => ({
  'Access-Control-Allow-Origin': request.headers.origin ?? '*',
  'Access-Control-Allow-Credentials': 'true',
  'Access-Control-Allow-Methods': 'GET, HEAD, POST, PUT, PATCH, DELETE',
  'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '*',
  'Access-Control-Allow-Private-Network': 'true',
  'Access-Control-Expose-Headers': 'Content-Range, Accept-Ranges, Content-Length',
  'Access-Control-Max-Age': '600',
  Vary: 'Origin',
})

/** One address of the service: its routes, behind the session's tokens. */
export class WebServer {
  readonly http: Server
  readonly #name: string
  readonly #scheme: string
  readonly #host: string | undefined
  readonly #sessions: Sessions
  readonly #traffic: Traffic
  readonly #routes: Route[] = []

  /** With a certificate it is reached over TLS, with a host by that name alone. */
  constructor(name: string, sessions: Sessions, traffic: Traffic, certificate?: Certificate, host?: string) {
    this.#name = name
    this.#host = host
    this.#sessions = sessions
    this.#traffic = traffic
    this.#scheme = certificate ? 'https' : 'http'
    const answer = (request: IncomingMessage, response: ServerResponse) => {
      this.#serve(request, response).catch(error => {
        console.error(`[service] ${request.method} ${request.url} failed:`, error)
        if (!response.headersSent) response.writeHead(500, corsHeaders(request))
        response.end()
      })
    }
    this.http = certificate ? createTlsServer(certificate, answer) : createServer(answer)
  }

  get url(): string {
    if (this.#host) return `http://${this.#host}`
    return `${this.#scheme}://127.0.0.1:${(this.http.address() as AddressInfo).port}`
  }

  /** Adds a route such as "GET /api/users/:id". The first that matches answers. */
  on(route: string, handler: Handler): void {
    this.#routes.push({ ...parseRoute(route), handler, isOpen: false })
  }

  /** A route that asks for no token. */
  onOpen(route: string, handler: Handler): void {
    this.#routes.push({ ...parseRoute(route), handler, isOpen: true })
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (request.method === 'OPTIONS') {
      response.writeHead(204, corsHeaders(request)).end()
      return
    }
    const url = new URL(request.url ?? '/', this.url)
    const method = request.method === 'HEAD' ? 'GET' : (request.method ?? 'GET')
    const token = tokenOf(request)
    const user = this.#sessions.userOf(token)
    const bytes = await readAll(request)
    const { body, form } = await parse(bytes, request.headers['content-type'] ?? '')

    const seen = {
      service: this.#name,
      method: request.method ?? 'GET',
      path: url.pathname,
      query: url.searchParams,
      body,
      token,
      user: user?.uuid ?? null,
    }
    const intervention = this.#traffic.note(seen)
    if (intervention?.kind === 'drop') {
      // Before any answer it would not do: a browser then sends the request again, unasked.
      response.writeHead(200, { ...corsHeaders(request), 'Content-Length': 1 }).flushHeaders()
      request.socket.destroySoon()
      return
    }

    const events: (() => void)[] = []
    let answer: unknown
    let status = 200
    try {
      if (intervention?.kind === 'refuse') throw new Refusal(intervention.status, intervention.body)
      const found = this.#find(method, url.pathname)
      if (!found) throw new Refusal(404, `No route found for "${method} ${url.pathname}"`)
      if (!found.isOpen && !user) throw new Refusal(401, { code: 401, message: 'Expired JWT Token' })
      const type = request.headers['content-type'] ?? ''
      if (method === 'PATCH' && !takesPlainPatches.includes(this.#name) && !type.includes('merge-patch')) {
        throw new Refusal(415, `The content-type "${type}" is not supported.`)
      }
      answer = await found.handler({
        params: found.params,
        query: url.searchParams,
        body,
        form,
        path: url.pathname,
        user: user as Member,
        token,
        agent: request.headers['user-agent'] ?? '',
        accepts: type => request.headers.accept?.includes(type) ?? false,
        afterwards: send => events.push(send),
      })
      if (answer === undefined) status = 204
      events.push(() => this.#traffic.tell(seen, answer))
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      status = error.status
      answer = error.body
    }

    const send = () => {
      for (const event of events) event()
    }
    if (intervention?.kind === 'hold') {
      send()
      intervention.ready()
      await intervention.released
      await write(request, response, status, answer)
    } else {
      await write(request, response, status, answer)
      send()
    }
  }

  #find(method: string, path: string) {
    for (const route of this.#routes) {
      const params = matchRoute(route, method, path)
      if (params) return { ...route, params }
    }
  }
}

/** Files are also asked for by pictures and players, which send a cookie or no header at all. */
function tokenOf(request: IncomingMessage): string | null {
  const cookie = /(?:^|;\s*)access_token=([^;]+)/.exec(request.headers.cookie ?? '')?.[1]
  return request.headers.authorization?.replace(/^Bearer /, '') ?? cookie ?? null
}

async function readAll(request: IncomingMessage): Promise<Buffer<ArrayBuffer>> {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  return Buffer.concat(chunks)
}

async function parse(bytes: Buffer<ArrayBuffer>, type: string): Promise<{ body: Body; form: FormData }> {
  const none = { body: {}, form: new FormData() }
  if (type.startsWith('multipart/form-data')) {
    const form = await new Response(bytes, { headers: { 'Content-Type': type } }).formData()
    return { ...none, form }
  }
  try {
    const body: unknown = JSON.parse(bytes.toString())
    return { ...none, body: body !== null && typeof body === 'object' ? body : {} }
  } catch {
    return none
  }
}

/** Blobs leave as bytes, whole or in the range that a player asks for; all else as JSON. */
async function write(request: IncomingMessage, response: ServerResponse, status: number, answer: unknown) {
  const headers = corsHeaders(request)
  const isHead = request.method === 'HEAD'
  const finish = async (status: number, more: Record<string, string | number>, body?: Blob | string) => {
    response.writeHead(status, { ...headers, ...more })
    // Whoever leaves in the middle of a film has seen enough.
    const sent = isHead ? [] : body instanceof Blob ? body.stream() : [body ?? '']
    await pipeline(sent, response).catch(() => {})
  }

  if (status === 204) return finish(204, {})
  if (!(answer instanceof Blob)) {
    const type = request.headers.accept?.includes('ld+json') ? 'application/ld+json' : 'application/json'
    return finish(status, { 'Content-Type': `${type}; charset=utf-8` }, JSON.stringify(answer ?? null))
  }

  const type = { 'Content-Type': answer.type || 'application/octet-stream', 'Accept-Ranges': 'bytes' }
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  if (from === undefined || (from === '' && to === '')) {
    return finish(status, { ...type, 'Content-Length': answer.size }, answer)
  }
  const start = from === '' ? Math.max(0, answer.size - Number(to)) : Number(from)
  const end = from === '' || to === '' ? answer.size - 1 : Math.min(Number(to), answer.size - 1)
  if (start > end) return finish(416, { 'Content-Range': `bytes */${answer.size}` })
  const part = answer.slice(start, end + 1)
  return finish(
    206,
    { ...type, 'Content-Length': part.size, 'Content-Range': `bytes ${start}-${end}/${answer.size}` },
    part,
  )
}
