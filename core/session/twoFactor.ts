/** The answer to a sign-in that needs a second factor. */
export interface TwoFactorChallenge {
  twoFactorRequired: true
  challengeToken: string
}

export function isTwoFactorChallenge(value: unknown): value is TwoFactorChallenge {
  const answer = value as TwoFactorChallenge | null | undefined
  return answer?.twoFactorRequired === true && typeof answer.challengeToken === 'string'
}

/** The page that asks for the second factor. */
export function twoFactorLoginHref(challengeToken: string): string {
  return `/login/2fa?challenge=${encodeURIComponent(challengeToken)}`
}
