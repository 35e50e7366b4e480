import axios, {
  type AxiosAdapter,
  type AxiosError,
  type AxiosInstance,
  type InternalAxiosRequestConfig,
} from 'axios'
import { captureException } from '../captureException'
import { config } from '../config'

declare module 'axios' {
  interface AxiosRequestConfig {
    /** The request is never repeated after an unauthorised answer. */
    _authRetry?: boolean
    /** The session that made the request: no other may send it or repeat it. */
    _session?: number
  }
}

/** What the clients need of the session, which is itself built on them. */
interface ClientSession {
  /** Differs for each signed-in user and each time signed out. */
  number(): number
  accessToken(): string | null
  refreshInFlight(): Promise<void> | null
  refresh(): Promise<void>
}

let session: ClientSession = {
  number: () => 0,
  accessToken: () => null,
  refreshInFlight: () => null,
  refresh: async () => {},
}

export function provideClientSession(provided: ClientSession): void {
  session = provided
}

/** The engine would keep answers on the disk: tokens and customers' texts, in the clear, after a sign-out too. */
const transportOfPage: AxiosAdapter = request => {
  const isRead = request.method === 'get' && typeof document !== 'undefined'
  if (!isRead) return axios.getAdapter(['xhr', 'http'], request)(request)
  return axios.getAdapter('fetch', request)({ ...request, fetchOptions: { cache: 'no-store' } })
}

let transport = transportOfPage

/** Answers the requests of every client from now on, also of those made earlier. */
export function replaceTransport(replacement: AxiosAdapter): void {
  transport = replacement
  axios.defaults.adapter = replacement
}

interface ServiceClientOptions {
  headers?: Record<string, string>
  /** Sends every PATCH as a partial update; otherwise the call names its content type. */
  mergePatch?: boolean
  /** Reports server errors and lost connections under this name. */
  reportAs?: string
  /** Requests that go out while the session is being refreshed. */
  goesAtOnce?: (request: InternalAxiosRequestConfig) => boolean
  /** Off: an unauthorised answer is final. */
  retries?: boolean
}

/** A client for one service: adds the session's token, and renews the session once when it was refused. */
export function createServiceClient(baseURL: string, options: ServiceClientOptions = {}): AxiosInstance {
  const { headers, mergePatch, reportAs, goesAtOnce, retries = true } = options
  const client = axios.create({
    baseURL,
    headers,
    adapter: request => transport(request),
    // Names such as "priority[]" go out as they are written.
    paramsSerializer: { encode: text => encodeURIComponent(text).replace(/%5[BD]/g, decodeURIComponent) },
  })

  client.interceptors.request.use(async request => {
    if (mergePatch && request.method === 'patch') {
      request.headers.setContentType('application/merge-patch+json')
    }
    request._session ??= session.number()
    if (!goesAtOnce?.(request)) await session.refreshInFlight()
    const token = request._session === session.number() ? session.accessToken() : null
    if (token) request.headers.set('Authorization', `Bearer ${token}`)
    else request.headers.delete('Authorization')
    return request
  })
  if (retries) attachAuthRetryInterceptor(client)
  if (reportAs) reportFailures(client, reportAs)
  return client
}

/** The address of a file that a record names. The token goes to its service alone, whatever the record says. */
export function addressOnService(url: string, serviceUrl: string, refusal: string): string {
  const service = new URL(serviceUrl)
  const address = new URL(url, `${service.href.replace(/\/$/, '')}/`)
  if (address.origin !== service.origin) throw new Error(refusal)
  return address.href
}

const neverRepeated = ['/api/token/refresh', '/api/login']

/** So often may a service refuse fresh tokens as well before it is believed, and for how long. */
const VAIN_RENEWALS = 3
const VAIN_TIME = 60_000

/** Repeats a request once, with a fresh token, after it was refused as unauthorised. */
export function attachAuthRetryInterceptor(client: AxiosInstance): void {
  // Each renewal also opens the sockets anew: one faulty service would keep the whole program at it.
  let vainRenewals = 0
  let lastVain = 0
  const isInVain = () => vainRenewals >= VAIN_RENEWALS && performance.now() - lastVain < VAIN_TIME
  function noteVain() {
    vainRenewals++
    lastVain = performance.now()
  }

  client.interceptors.response.use(undefined, async (error: AxiosError) => {
    const request = error.config
    const isRefused = error.response?.status === 401 && request && !request._authRetry
    if (!isRefused || neverRepeated.some(path => request.url?.includes(path))) throw error
    // A request of the last user must not go out under the next one's name.
    if (request._session !== undefined && request._session !== session.number()) throw error
    if (isInVain()) throw error

    request._authRetry = true
    await session.refresh()
    const token = session.accessToken()
    if (!token) throw error
    if (request.headers.get('Authorization') === `Bearer ${token}`) {
      // There is no new one, and the answer would be the same.
      noteVain()
      throw error
    }
    request.headers.set('Authorization', `Bearer ${token}`)
    try {
      const answer = await client.request(request)
      vainRenewals = 0
      return answer
    } catch (failure) {
      if (axios.isAxiosError(failure) && failure.response?.status === 401) noteVain()
      throw failure
    }
  })
}

/** The failure of a repeated request passes twice. */
const reported = new WeakSet<AxiosError>()

function reportFailures(client: AxiosInstance, name: string): void {
  client.interceptors.response.use(undefined, (error: AxiosError) => {
    const status = error.response?.status
    const isFault = status === undefined ? !axios.isCancel(error) : status >= 500
    if (isFault && !reported.has(error)) {
      reported.add(error)
      captureException(error, {
        tags: { module: 'http-client', client: name, status: String(status ?? 'network') },
        extra: { method: error.config?.method, url: error.config?.url },
      })
    }
    throw error
  })
}

/** The account calls of the session. Its profile request inside a refresh must not wait for that refresh. */
export const authClient = createServiceClient(config.api.backendUrl, {
  headers: { 'Content-Type': 'application/json' },
  reportAs: 'auth',
  goesAtOnce: request => request._authRetry === true,
})

export const backendClient = createServiceClient(config.api.backendUrl, {
  mergePatch: true,
  reportAs: 'backend',
  goesAtOnce: request => request.url?.includes('/api/token/refresh') ?? false,
})

export const contactsClient = createServiceClient(config.api.contactsUrl, {
  headers: { Accept: 'application/json' },
  mergePatch: true,
  reportAs: 'contacts',
})

/** Call summaries, text processing and voices. */
export const transcriptClient = createServiceClient(config.api.transcriptUrl)

/** Call flows of numbers and desk phones. */
export const pbxClient = createServiceClient(config.api.freeswitchUrl)
