import { type AxiosResponse, isAxiosError } from 'axios'
import { refusalReason } from '@/core/services/failureText'
import { asFields, listOf, numberOr, textOr } from '@/core/services/fields'
import { backendClient } from '@/core/services/serviceClients'
import { type CodeSource, isMethodType, type TwoFactorMethodType } from './methods'

export const SOMETHING_WENT_WRONG = 'Something went wrong. Please try again.'

/** A refused or lost request. */
export class TwoFactorApiError extends Error {
  override readonly name = 'TwoFactorApiError'

  constructor(
    readonly code: string,
    message: string,
    readonly status?: number,
  ) {
    super(message)
  }

  /** The sign-in has to start anew. */
  get endsChallenge(): boolean {
    return this.code === 'challenge_expired' || this.code === 'too_many_attempts'
  }
}

/** For a sign-in whose password was right: nobody is signed in yet. */
export const twoFactorLoginApi = {
  status: (challengeToken: string) =>
    read(backendClient.post('/api/login/2fa/status', { challengeToken }), toOverview),

  send: (challengeToken: string, method: CodeSource) =>
    read(backendClient.post('/api/login/2fa/send', { challengeToken, method }), () => {}),

  verify: (challengeToken: string, method: CodeSource, code: string) =>
    read(backendClient.post('/api/login/2fa', { challengeToken, method, code }), toFinished),

  startSetup: (challengeToken: string, type: TwoFactorMethodType, phone?: string) =>
    read(backendClient.post('/api/login/2fa/setup', { challengeToken, type, phone }), toStart),

  confirmSetup: (challengeToken: string, type: TwoFactorMethodType, code: string) =>
    read(backendClient.post('/api/login/2fa/setup/confirm', { challengeToken, type, code }), toFinished),
}

/** For the signed-in user. What changes something sensitive takes a fresh code. */
export const twoFactorAccountApi = {
  overview: () => read(backendClient.get('/api/me/2fa'), toOverview),

  startSetup: (type: TwoFactorMethodType, phone?: string) =>
    read(backendClient.post('/api/me/2fa/setup', { type, phone }), toStart),

  confirmSetup: (type: TwoFactorMethodType, code: string) =>
    read(backendClient.post('/api/me/2fa/setup/confirm', { type, code }), toOverview),

  send: (method: CodeSource) => read(backendClient.post('/api/me/2fa/send', { method }), () => {}),

  setPrimary: (id: string) => read(backendClient.patch(methodPath(id), { isPrimary: true }), toOverview),

  remove: (id: string, method: CodeSource, code: string) =>
    read(backendClient.delete(methodPath(id), { data: { method, code } }), toOverview),

  regenerateRecoveryCodes: (method: CodeSource, code: string) =>
    read(backendClient.post('/api/me/2fa/recovery-codes', { method, code }), toCodes),
}

const methodPath = (id: string) => `/api/me/2fa/methods/${encodeURIComponent(id)}`

async function read<T>(request: Promise<AxiosResponse>, readBody: (body: unknown) => T): Promise<T> {
  try {
    return readBody((await request).data)
  } catch (error) {
    if (!isAxiosError(error)) throw error
    throw new TwoFactorApiError(
      refusalReason(error, ['error']) ?? 'request_failed',
      refusalReason(error, ['detail']) ?? SOMETHING_WENT_WRONG,
      error.response?.status,
    )
  }
}

function toOverview(body: unknown) {
  const fields = asFields(body)
  return {
    /** "off", "required"; anything else leaves it to the user. */
    policy: textOr(fields.policy, ''),
    methods: listOf(fields.methods, toMethod),
    recoveryCodesRemaining: numberOr(fields.recoveryCodesRemaining, 0),
    /** A new set, which is never shown again. */
    recoveryCodes: toCodes(body),
  }
}
export type TwoFactorOverview = ReturnType<typeof toOverview>

/** Its hint says where the codes go, in the service's words. */
function toMethod(value: unknown) {
  const { id, type, isPrimary, hint } = asFields(value)
  if (!isMethodType(type)) return null
  return { id: String(id), type, isPrimary: isPrimary === true, hint: textOr(hint, null) }
}
export type TwoFactorMethod = NonNullable<ReturnType<typeof toMethod>>

function toCodes(body: unknown): string[] {
  return listOf(asFields(body).recoveryCodes, code => textOr(code, null))
}

function toStart(body: unknown) {
  const { otpauthUri, secret, hint } = asFields(body)
  return {
    /** For an authenticator app: its key, as a QR code carries it and to type in. */
    otpauthUri: textOr(otpauthUri, undefined),
    secret: textOr(secret, undefined),
    /** Where the code went. */
    hint: textOr(hint, undefined),
  }
}
export type TwoFactorSetupStart = ReturnType<typeof toStart>

/** What ends a sign-in: its tokens, with the recovery codes of a method that was set up on the way. */
function toFinished(body: unknown) {
  const { token, shortToken } = asFields(body)
  if (!token || typeof token !== 'string') throw new Error('The service sent no token')
  return { token, shortToken: textOr(shortToken, undefined), recoveryCodes: toCodes(body) }
}
export type FinishedChallenge = ReturnType<typeof toFinished>
