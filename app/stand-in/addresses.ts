/**
 * Chromium knows no schemes of ours, so `app://local/x` is loaded as
 * `http://local.app.localhost/x`: a secure context with one fixed origin, whose
 * requests never reach the network. The host only ever sees the first form.
 */
const schemes = new Set<string>()

export function addScheme(scheme: string): void {
  schemes.add(scheme)
}

export function toWeb(url: string): string {
  const [, scheme, host, rest] = /^([a-z][a-z0-9]*):\/\/([^/?#]*)(.*)$/i.exec(url) ?? []
  return scheme && schemes.has(scheme) ? `http://${host}.${scheme}.localhost${rest}` : url
}

export function toApp(url: string): string {
  const [, host, scheme, rest] = /^http:\/\/([^./]+)\.([a-z0-9]+)\.localhost(\/.*)?$/i.exec(url) ?? []
  return scheme && schemes.has(scheme) ? `${scheme}://${host}${rest ?? ''}` : url
}

/** The origins of our own schemes, as patterns of Chromium's request interception. */
export function schemePatterns(): string[] {
  return [...schemes].map(scheme => `http://*.${scheme}.localhost/*`)
}

export function schemeOf(url: string): string | undefined {
  return toApp(url) === url ? undefined : toApp(url).slice(0, toApp(url).indexOf(':'))
}
