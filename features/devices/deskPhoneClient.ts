import { isAxiosError } from 'axios'

/** Why the service refused, in its own words; else the given sentence. */
export function apiErrorMessage(failure: unknown, otherwise: string): string {
  const body = isAxiosError(failure) ? failure.response?.data : undefined
  // An empty description is one too: the service then has nothing to say.
  const text = body?.['hydra:description'] ?? body?.description ?? body?.detail
  return typeof text === 'string' && text.trim() ? text : otherwise
}
