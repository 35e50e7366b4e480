import { failureText, refusalReason, refusedFields } from '@/core/services/failureText'

/** Why a request of the profile page failed: every refused field first. */
export function profileErrorMessage(failure: unknown): string {
  const reasons = refusedFields(failure).map(({ message }) => message)
  return (
    reasons.join(' ') ||
    (refusalReason(failure, ['detail', 'description']) ?? failureText(failure, 'Something went wrong.'))
  )
}
