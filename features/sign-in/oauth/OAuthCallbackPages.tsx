import { LoaderCircle } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { bridge } from '@/core/desktop/bridge'
import { useAuthStore } from '@/core/session/session'
import { twoFactorLoginHref } from '@/core/session/twoFactor'
import { useSessionRead } from '@/core/session/useSessionRead'
import { enterWithToken, loginHref } from '../enterWithToken'
import { beginFromProvider } from '../sign-up/handOff'
import { type OAuthProvider, takeOAuthMark } from './oauthMarks'

export const GoogleCallbackPage = () => <OAuthCallback provider="google" />
export const AppleCallbackPage = () => <OAuthCallback provider="apple" />

/** Where a browser comes back from the provider. Its address holds tokens and stays in no history. */
function OAuthCallback({ provider }: { provider: OAuthProvider }) {
  const isRead = useSessionRead()
  const [query] = useSearchParams()
  const navigate = useNavigate()
  const goOn = useEffectEvent(async () => navigate(await takeOutcome(provider, query), { replace: true }))
  useEffect(() => {
    if (isRead) void goOn()
  }, [isRead])
  return (
    <main className="flex h-dvh items-center justify-center">
      <LoaderCircle
        role="status"
        aria-label="Signing in"
        className="size-5 animate-spin text-muted-foreground"
      />
    </main>
  )
}

/** Answers where it leads. */
async function takeOutcome(provider: OAuthProvider, query: URLSearchParams): Promise<string> {
  const [error, inviteToken, challengeToken, registrationToken, nextStep, token] = [
    'error',
    'inviteToken',
    'challengeToken',
    'registrationToken',
    'nextStep',
    'token',
  ].map(name => query.get(name))
  const isOurs = takeOAuthMark(provider)
  if (error) {
    if (!inviteToken) return loginHref(error)
    return `/accept-invite?token=${encodeURIComponent(inviteToken)}&error=${encodeURIComponent(error)}`
  }
  // A flow may also begin with an invitation, outside of this page; but it never replaces a session.
  if (!isOurs && (bridge || useAuthStore.getState().isLoggedIn)) return '/login'
  if (challengeToken) return twoFactorLoginHref(challengeToken)
  if (registrationToken && nextStep) return beginFromProvider(provider, { registrationToken, nextStep })
  return token ? enterWithToken(token) : '/login'
}
