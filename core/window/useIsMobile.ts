import { useSyncExternalStore } from 'react'

const narrow = globalThis.matchMedia?.('(max-width: 767px)')

function follow(changed: () => void): () => void {
  narrow?.addEventListener('change', changed)
  return () => narrow?.removeEventListener('change', changed)
}

/** Whether the window is too narrow for two panes side by side. */
export function useIsMobile(): boolean {
  return useSyncExternalStore(follow, () => narrow?.matches ?? false)
}
