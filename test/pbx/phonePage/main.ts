import { createBridge } from '@/bridge/createBridge'

declare global {
  interface Window {
    /** Given by the test: the host's side of the bridge. */
    toHost?: (message: string, payload: unknown) => Promise<unknown>
    fromHost: (message: string, payload: unknown) => void
    phone: typeof import('./phone')
  }
}

const listeners = new Map<string, Set<(event: unknown, payload: unknown) => void>>()

window.fromHost = (message, payload) => {
  for (const listener of [...(listeners.get(message) ?? [])]) listener(null, payload)
}

// Before any module of the page asks for it, as the bridge script does.
if (window.toHost) {
  const { toHost } = window
  const host = {
    send: (message: string, payload: unknown) => void toHost(message, payload),
    invoke: toHost,
    on(message: string, listener: () => void) {
      listeners.set(message, (listeners.get(message) ?? new Set()).add(listener))
    },
    removeListener: (message: string, listener: () => void) => listeners.get(message)?.delete(listener),
  }
  Object.assign(window, { desktopBridge: createBridge(host as never, location.search.slice(1)) })
}

window.phone = await import('./phone')
