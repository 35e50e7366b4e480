import { config } from '@/core/config'

export class ScribeTokenError extends Error {
  override readonly name = 'ScribeTokenError'

  constructor(
    message: string,
    /** Null when no answer came. */
    readonly status: number | null,
    /** Asking again cannot help. */
    readonly fatal: boolean,
  ) {
    super(message)
  }
}

/** Trades the user's key for a token that opens one connection. */
export async function requestRealtimeToken(apiKey: string, cancel: AbortSignal): Promise<string> {
  let response: Response
  try {
    response = await fetch(`${config.elevenlabs.apiUrl}/v1/single-use-token/realtime_scribe`, {
      method: 'POST',
      headers: { 'xi-api-key': apiKey },
      signal: cancel,
    })
  } catch (error) {
    if (cancel.aborted) throw error
    throw new ScribeTokenError('Could not reach ElevenLabs', null, false)
  }
  const { status } = response
  if (status === 401 || status === 403) {
    throw new ScribeTokenError('ElevenLabs rejected the API key', status, true)
  }
  if (!response.ok) throw new ScribeTokenError(`ElevenLabs token request failed (${status})`, status, false)
  const answer = await response.json().catch(() => null)
  cancel.throwIfAborted()
  if (typeof answer?.token !== 'string' || !answer.token) {
    throw new ScribeTokenError('ElevenLabs returned no token', status, false)
  }
  return answer.token
}
