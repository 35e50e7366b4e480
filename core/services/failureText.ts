import { isAxiosError } from 'axios'

/** What a failure says of itself, else the given text. */
export function failureText(failure: unknown, otherwise: string): string {
  return (failure instanceof Error && failure.message) || otherwise
}

/** The reason that the service gave for a refused message, else the given text. */
export function refusalText(failure: unknown, otherwise: string): string {
  const body = isAxiosError(failure) ? failure.response?.data : undefined
  return (
    [body?.error, body?.detail, body?.['hydra:description']].find(text => text && typeof text === 'string') ??
    otherwise
  )
}
