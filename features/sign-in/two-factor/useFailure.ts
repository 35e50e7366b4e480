import { useState } from 'react'
import { SOMETHING_WENT_WRONG, TwoFactorApiError } from './twoFactorClient'

export type OnFatal = (error: TwoFactorApiError) => void

/** What a form says of its last failure. One that ends the sign-in goes to `onFatal`, where there is one. */
export function useFailure(onFatal: OnFatal | undefined) {
  const [error, setError] = useState<string | null>(null)
  return {
    error,
    clearError: () => setError(null),
    fail(failure: unknown) {
      if (!(failure instanceof TwoFactorApiError)) setError(SOMETHING_WENT_WRONG)
      else if (failure.endsChallenge && onFatal) onFatal(failure)
      else setError(failure.message)
    },
  }
}
