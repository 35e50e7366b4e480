import type { DesktopBridge } from '@/bridge/messages'

declare global {
  interface Window {
    readonly desktopBridge?: DesktopBridge
  }
}

/** The way to the host; absent when the page runs in an ordinary browser. */
export const bridge: DesktopBridge | undefined = globalThis.window?.desktopBridge
