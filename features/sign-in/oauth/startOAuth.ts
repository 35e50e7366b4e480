import { config, deployment } from '@/core/config'
import { bridge } from '@/core/desktop/bridge'
import { markOAuthStart, type OAuthProvider } from './oauthMarks'

/** Leaves for the provider's own sign-in. The desktop program gets the outcome back as a deep link. */
export function startOAuth(provider: OAuthProvider): void {
  markOAuthStart(provider)
  const source = bridge ? deployment.desktopClientKind : 'web'
  const start = `${config.api.backendUrl}/api/auth/${provider}/login?source=${encodeURIComponent(source)}`
  if (bridge) bridge.openExternal(start)
  else location.assign(start)
}
