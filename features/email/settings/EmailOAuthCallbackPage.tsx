import { LoaderCircle } from 'lucide-react'
import { useEffect } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { bridge } from '@/core/desktop/bridge'

/** So long the browser waits for the program to open. */
const PATIENCE = 2500

/** Where the browser ends up after the sign-in to a mailbox: it hands the result to the program. */
export function EmailOAuthCallbackPage() {
  const [query] = useSearchParams()
  const navigate = useNavigate()
  const result = resultOf(query)
  const programLink = `marnu://email-oauth-callback?${result}`

  useEffect(() => {
    const goOn = () => void navigate(`/settings/email-accounts?${result}`, { replace: true })
    if (bridge) return goOn()
    window.location.assign(programLink)
    // A browser without the program still ends at the mailboxes.
    const timer = setTimeout(goOn, PATIENCE)
    return () => clearTimeout(timer)
  }, [result, programLink, navigate])

  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-2 p-6 text-center">
      <LoaderCircle aria-hidden className="mb-2 size-6 animate-spin text-muted-foreground" />
      <h1 className="text-title font-semibold tracking-tight">Returning to Marnu…</h1>
      <p className="text-muted-foreground">You can close this browser tab once Marnu opens.</p>
      <p className="text-xs text-muted-foreground">
        If Marnu did not open,{' '}
        {/* biome-ignore lint/a11y/noAmbiguousAnchorText: the sentence around it says what for */}
        <a href={programLink} className="text-link hover:underline">
          click here
        </a>
        .
      </p>
    </main>
  )
}

function resultOf(query: URLSearchParams): string {
  const result = new URLSearchParams({ connected: query.get('connected') === '1' ? '1' : '0' })
  for (const name of ['accountId', 'error']) {
    const value = query.get(name)
    if (value) result.set(name, value)
  }
  return result.toString()
}
