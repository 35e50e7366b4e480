import { useNavigate } from 'react-router'
import type { OAuthRegistration } from '@/bridge/messages'
import { bridge } from '@/core/desktop/bridge'
import { twoFactorLoginHref } from '@/core/session/twoFactor'
import { useSessionRead } from '@/core/session/useSessionRead'
import { enterWithToken } from '@/features/sign-in/enterWithToken'
import { type OAuthProvider, takeOAuthMark } from '@/features/sign-in/oauth/oauthMarks'
import { beginFromProvider } from '@/features/sign-in/sign-up/handOff'
import { useHandOver } from './useHandOver'

/**
 * What sign-ins in the system's browser bring back to the program. A result that nobody here asked for
 * changes nothing: the host has brought the window forward, and that is all.
 */
export default function OAuthReceivers() {
  // A link may have started the program, whose own session must not come later and win.
  return (
    useSessionRead() && (
      <>
        <GoogleAuthProvider />
        <AppleAuthProvider />
        <OAuthTwoFactorListener />
      </>
    )
  )
}

function GoogleAuthProvider() {
  useOutcomes('google')
  return null
}

function AppleAuthProvider() {
  useOutcomes('apple')
  return null
}

function useOutcomes(provider: OAuthProvider): void {
  const navigate = useNavigate()
  useHandOver<string | null>(
    async () => bridge!.invoke(`get-pending-${provider}-token`),
    take => bridge!.on(`${provider}-token`, take),
    async token => {
      if (token && takeOAuthMark(provider)) await navigate(await enterWithToken(token))
    },
  )
  useHandOver<OAuthRegistration | null>(
    async () => bridge!.invoke(`get-pending-${provider}-registration`),
    take => bridge!.on(`${provider}-registration`, take),
    async registration => {
      if (registration && takeOAuthMark(provider)) {
        await navigate(await beginFromProvider(provider, registration))
      }
    },
  )
}

/** A sign-in that needs a second factor. The host does not say whose it was. */
function OAuthTwoFactorListener() {
  const navigate = useNavigate()
  useHandOver<string | null>(
    async () => bridge!.invoke('get-pending-two-factor-challenge'),
    take => bridge!.on('two-factor-challenge', take),
    challenge => {
      if (!challenge) return
      const marks = [takeOAuthMark('google'), takeOAuthMark('apple')]
      if (marks.includes(true)) void navigate(twoFactorLoginHref(challenge))
    },
  )
  return null
}
