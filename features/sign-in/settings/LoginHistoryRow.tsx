import { CircleHelp, Globe, Monitor } from 'lucide-react'
import { deployment } from '@/core/config'
import { formatMoment } from '@/core/text/eventTime'
import { NATIVE_ROW_CLASS } from '@/ui/native'
import { isMethodType, TWO_FACTOR_METHOD_META } from '../two-factor/methods'
import type { LoginHistoryEntry } from './loginHistoryClient'

const methods = new Map([
  ['password', 'Password'],
  ['google', 'Google'],
  ['apple', 'Apple'],
  ['registration', 'Sign-up'],
  ['invite', 'Invitation'],
])

const failures = new Map([
  ['invalid_credentials', 'Wrong password'],
  ['rejected', 'Sign-in rejected'],
  ['invalid_code', 'Wrong verification code'],
  ['too_many_attempts', 'Too many attempts'],
  ['challenge_expired', 'Verification timed out'],
  ['locked', 'Too many wrong codes'],
])

/** One sign-in: who, with what, how, and whether it worked. */
export function LoginHistoryRow({ entry, showUser }: { entry: LoginHistoryEntry; showUser: boolean }) {
  const Client = entry.client === deployment.desktopClientKind ? Monitor : clientIcon(entry.client)
  const details = [methods.get(entry.method ?? ''), secondFactorText(entry.twoFactorMethod), entry.ip]
  return (
    <li className={`${NATIVE_ROW_CLASS} py-2`} title={entry.userAgent ?? undefined}>
      <Client aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <div className="min-w-0 flex-1 wrap-anywhere">
        <p>
          {showUser && (
            <>
              <span className="font-medium">{entry.userName}</span>
              {' · '}
            </>
          )}
          {entry.device ?? 'Unknown device'}
        </p>
        <p className="text-2xs text-muted-foreground">{details.filter(Boolean).join(' · ')}</p>
      </div>
      <div className="shrink-0 text-right text-2xs text-muted-foreground">
        <p className="tabular-nums">{formatMoment(entry.createdAt)}</p>
        {entry.isFailed ? (
          <p className="text-destructive">{failureText(entry.failureReason)}</p>
        ) : (
          <p>Signed in</p>
        )}
      </div>
    </li>
  )
}

const clientIcon = (client: string | null) => (client === 'web' ? Globe : CircleHelp)

function secondFactorText(method: string | null): string | null {
  if (method === 'recovery') return 'Recovery code'
  return isMethodType(method) ? TWO_FACTOR_METHOD_META[method].label : null
}

/** A reason that is not known yet is shown in the service's word for it. */
function failureText(reason: string | null): string {
  if (!reason) return 'Failed'
  const words = reason.replaceAll('_', ' ')
  return failures.get(reason) ?? words.charAt(0).toUpperCase() + words.slice(1)
}
