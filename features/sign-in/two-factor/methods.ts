import { KeyRound, Mail, MessageSquare } from 'lucide-react'

export const TWO_FACTOR_METHOD_TYPES = ['totp', 'sms', 'email'] as const

export type TwoFactorMethodType = (typeof TWO_FACTOR_METHOD_TYPES)[number]

/** Where a code comes from. */
export type CodeSource = TwoFactorMethodType | 'recovery'

export const TWO_FACTOR_METHOD_META = {
  totp: {
    label: 'Authenticator app',
    description: 'Google Authenticator, 1Password, Authy… Recommended.',
    icon: KeyRound,
  },
  sms: {
    label: 'Text message (SMS)',
    description: 'A code sent to your phone.',
    icon: MessageSquare,
  },
  email: {
    label: 'Email',
    description: 'A code sent to your account email.',
    icon: Mail,
  },
}

export const isMethodType = (value: unknown): value is TwoFactorMethodType =>
  TWO_FACTOR_METHOD_TYPES.includes(value as TwoFactorMethodType)

/** Whether a code has to be sent first. */
export const isSentBy = (source: CodeSource) => source === 'sms' || source === 'email'

/** So long nobody may ask for another code. */
export const RESEND_COOLDOWN_SECONDS = 60

/** Where a code went. */
export function sentText(source: CodeSource, hint: string | null | undefined): string {
  return `We sent a 6-digit code to ${hint || (source === 'sms' ? 'your phone' : 'your email')}.`
}
