import deploymentSettings from '../../../deployment.json' with { type: 'json' }
import { notFound, type WebServer } from '../webServer.ts'
import type { SignIn } from './signIn.ts'

type Provider = 'google' | 'apple'

/** The first page of Google and Apple: one chooses how it ends, and the browser goes back with that. */
export function serveProviders(web: WebServer, signIn: SignIn): void {
  web.onOpen('GET /api/auth/:provider/login', ({ params, query }) => {
    const callback = `${params.provider}-callback`
    const back =
      query.get('source') === deploymentSettings.desktopClientKind
        ? `'marnu://${callback}'`
        : `new URL('/${callback}', document.referrer).href`
    return page(`<h1>${params.provider}</h1>
      <p><a href="login/member">An account with us</a></p>
      <p><a href="login/careful">One with a second factor</a></p>
      <p><a href="login/stranger">A new one</a></p>
      <p><a href="login/refused">Refuse</a></p>
      <script>for (const link of document.links) link.search = new URLSearchParams({ back: ${back} })</script>`)
  })
  web.onOpen('GET /api/auth/:provider/login/:answer', ({ params, query, agent }) => {
    const outcome = outcomeOf(signIn, params.provider as Provider, params.answer, agent)
    const next = `${query.get('back')}?${new URLSearchParams(outcome)}`
    return page(`<meta http-equiv="refresh" content="0; url=${next.replaceAll('&', '&amp;')}">`)
  })
}

function outcomeOf(signIn: SignIn, provider: Provider, answer = '', agent = ''): Record<string, string> {
  if (answer === 'stranger') return { registrationToken: signIn.signUp.begin({}), nextStep: 'account_type' }
  if (answer === 'refused') return { error: 'No access' }
  if (answer !== 'member' && answer !== 'careful') throw notFound()
  const result = signIn.enter(signIn.directory.member(answer === 'member' ? 1 : 7), provider, agent)
  return 'token' in result ? { token: result.token } : { challengeToken: result.challengeToken }
}

const page = (html: string) =>
  new Blob([`<!doctype html><meta charset="utf-8"><title>Sign-in</title>${html}`], { type: 'text/html' })
