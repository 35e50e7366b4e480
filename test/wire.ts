import { type AxiosAdapter, AxiosError, type InternalAxiosRequestConfig } from 'axios'
import { expect, vi } from 'vitest'

type Answer = (request: InternalAxiosRequestConfig) => unknown

export interface SentRequest {
  /** Such as "GET /api/users". */
  line: string
  token: string | undefined
  body: unknown
  config: InternalAxiosRequestConfig
}

class Refusal {
  constructor(
    readonly status: number,
    readonly body: unknown,
  ) {}
}

/** Give this as an answer to have the request fail. */
export const refuse = (status: number, body: unknown = {}) => new Refusal(status, body)
export const lostConnection = refuse(0)

/**
 * The services' side of the wire, for `replaceTransport`: answers by method and path,
 * with 404 for the rest, and remembers what was sent.
 */
export function fakeWire(answers: Record<string, Answer | unknown>) {
  const sent: SentRequest[] = []

  const adapter: AxiosAdapter = async config => {
    const line = `${config.method?.toUpperCase()} ${config.url}`
    const token = config.headers.get('Authorization')?.toString().replace('Bearer ', '')
    sent.push({ line, token, body: parse(config.data), config })

    const answer = line in answers ? answers[line] : refuse(404)
    const data = await (typeof answer === 'function' ? answer(config) : answer)
    if (!(data instanceof Refusal)) return response(200, data, config)
    if (data === lostConnection) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK, config)
    throw new AxiosError(
      `Request failed with status code ${data.status}`,
      AxiosError.ERR_BAD_REQUEST,
      config,
      null,
      response(data.status, data.body, config),
    )
  }
  return { adapter, sent, lines: () => sent.map(request => request.line) }
}

/**
 * Requests that wait for their answer, so that a test decides which comes first:
 * give `hold` as an answer, and take the waiting requests from `waiting(count)`.
 */
export function heldAnswers() {
  const requests: { config: InternalAxiosRequestConfig; answer: (data: unknown) => void }[] = []
  return {
    hold: (config: InternalAxiosRequestConfig) =>
      new Promise(answer => {
        requests.push({ config, answer })
      }),
    async waiting(count: number) {
      await vi.waitFor(() => expect(requests).toHaveLength(count))
      return requests
    },
  }
}

/** Lets everything run that the last answers set off. */
export const settled = () => new Promise(resolve => setTimeout(resolve))

const response = (status: number, data: unknown, config: InternalAxiosRequestConfig) => ({
  status,
  statusText: '',
  data,
  headers: {},
  config,
})

function parse(data: unknown): unknown {
  try {
    return JSON.parse(String(data))
  } catch {
    return data
  }
}
