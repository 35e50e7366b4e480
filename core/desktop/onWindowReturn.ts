import { bridge } from './bridge'

/** Calls back whenever the user comes back to the program. */
export function onWindowReturn(callBack: () => void): () => void {
  if (bridge) return bridge.on('app-focused', callBack)
  const listening = new AbortController()
  const { signal } = listening
  const callWhenShown = () => document.visibilityState === 'visible' && callBack()
  document.addEventListener('visibilitychange', callWhenShown, { signal })
  window.addEventListener('focus', callBack, { signal })
  return () => listening.abort()
}
