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
  const { takeToken, takeRegistration } = useOutcomes('google')
  useHandOver<string | null>(
    async () => bridge!.invoke('get-pending-google-token'),
    take => bridge!.on('google-token', take),
    takeToken,
  )
  useHandOver<OAuthRegistration | null>(
    async () => bridge!.invoke('get-pending-google-registration'),
    take => bridge!.on('google-registration', take),
    takeRegistration,
  )
  return null
}

function AppleAuthProvider() {
  const { takeToken, takeRegistration } = useOutcomes('apple')
  useHandOver<string | null>(
    async () => bridge!.invoke('get-pending-apple-token'),
    take => bridge!.on('apple-token', take),
    takeToken,
  )
  useHandOver<OAuthRegistration | null>(
    async () => bridge!.invoke('get-pending-apple-registration'),
    take => bridge!.on('apple-registration', take),
    takeRegistration,
  )
  return null
}

function useOutcomes(provider: OAuthProvider) {
  const navigate = useNavigate()
  return {
    async takeToken(token: string | null) {
      if (token && takeOAuthMark(provider)) await navigate(await enterWithToken(token))
    },
    async takeRegistration(registration: OAuthRegistration | null) {
      if (registration && takeOAuthMark(provider)) {
        await navigate(await beginFromProvider(provider, registration))
      }
    },
  }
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
