import type { HostMessages } from '../../../bridge/messages'

/** What a link tells the main page: a message and its payload. */
export type LinkOutcome = {
  [M in LinkMessage]: { message: M; payload: HostMessages[M] }
}[LinkMessage]

export type LinkMessage =
  | 'dial-number'
  | 'google-token'
  | 'apple-token'
  | 'google-registration'
  | 'apple-registration'
  | 'two-factor-challenge'
  | 'email-oauth-result'
  | 'calendar-oauth-result'

/** "+" and digits, or digits alone: the page adds the company's dial code to a number without "+". */
export function readTelLink(url: string): string | null {
  // What follows the number, such as an extension, is no part of it.
  const [written = ''] = url.replace(/^tel:/i, '').split(/[?;,]/)
  const text = decode(written)?.split(/[?;,]/, 1)[0]?.trim()
  const digits = text?.replace(/[^0-9]/g, '')
  if (!digits) return null
  return text!.startsWith('+') ? `+${digits}` : digits
}

function decode(text: string): string | null {
  try {
    return decodeURIComponent(text)
  } catch {
    return null
  }
}

/** What a `marnu:` link brings back from the browser: "nothing" it lacks, "unknown" leads nowhere. */
export function readMarnuLink(url: string): LinkOutcome | 'nothing' | 'unknown' {
  const link = URL.parse(url)
  const query = link?.searchParams
  switch (link?.host) {
    case 'google-callback':
      return readSignIn(query!, 'google-token', 'google-registration')
    case 'apple-callback':
      return readSignIn(query!, 'apple-token', 'apple-registration')
    case 'email-oauth-callback':
      return {
        message: 'email-oauth-result',
        payload: {
          connected: query!.get('connected') === '1',
          accountId: query!.get('accountId'),
          error: query!.get('error'),
        },
      }
    case 'calendar-oauth-callback':
      return { message: 'calendar-oauth-result', payload: undefined }
    default:
      return 'unknown'
  }
}

function readSignIn(
  query: URLSearchParams,
  tokenMessage: 'google-token' | 'apple-token',
  registrationMessage: 'google-registration' | 'apple-registration',
): LinkOutcome | 'nothing' {
  const challengeToken = query.get('challengeToken')
  if (challengeToken && /^[0-9a-f]{64}$/.test(challengeToken)) {
    return { message: 'two-factor-challenge', payload: challengeToken }
  }
  const token = query.get('token')
  if (token) return { message: tokenMessage, payload: token }
  const registrationToken = query.get('registrationToken')
  const nextStep = query.get('nextStep')
  if (registrationToken && nextStep) {
    return { message: registrationMessage, payload: { registrationToken, nextStep } }
  }
  return 'nothing'
}
