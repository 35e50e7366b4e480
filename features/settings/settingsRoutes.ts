import { type ComponentType, lazy } from 'react'
import { settingsPages } from './settingsPages'

/** The pages that exist, by their address. */
export const SETTINGS_ROUTES: Record<string, ComponentType> = Object.fromEntries(
  settingsPages.flatMap(({ path, load }) => (load ? [[path, lazy(load)]] : [])),
)

/** Code that did not come once is never asked for again, unless by a fresh component in the old one's place. */
export function renewPage(path: string): void {
  const load = settingsPages.find(page => page.path === path)?.load
  if (load) SETTINGS_ROUTES[path] = lazy(load)
}

export const SETTINGS_PREFETCH_ORDER = settingsPages
  .filter(page => page.ahead)
  .sort((a, b) => a.ahead! - b.ahead!)
  .flatMap(page => page.load ?? [])

export const UNKEPT_SETTINGS_PATHS: readonly string[] = settingsPages
  .filter(page => page.isUnkept)
  .map(page => page.path)
