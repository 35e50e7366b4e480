import { isAxiosError } from 'axios'
import { failureText } from '@/core/services/failureText'

/** Why a request of the profile page failed: every refused field first. */
export function profileErrorMessage(failure: unknown): string {
  const body = isAxiosError(failure) ? failure.response?.data : undefined
  const violations: { message?: string }[] = Array.isArray(body?.violations) ? body.violations : []
  const reasons = violations.flatMap(({ message }) => message || [])
  return (
    [reasons.join(' '), body?.detail, body?.description].find(text => text && typeof text === 'string') ??
    failureText(failure, 'Something went wrong.')
  )
}
