import type { MenuItem } from '@/bridge/messages'
import { bridge } from './bridge'

interface NativeMenuAction {
  type?: undefined
  /** Unique in the whole menu, at most 100 characters. */
  id: string
  label: string
  enabled?: boolean
  /** A PNG data URL. */
  icon?: string
  /** Shown only: the page handles its keys itself. */
  accelerator?: string
  onClick(): void | Promise<void>
}

export type NativeMenuItem =
  | { type: 'separator' }
  | { type: 'submenu'; label: string; enabled?: boolean; submenu: readonly NativeMenuItem[] }
  | NativeMenuAction

/**
 * Gives a function that opens a menu of the operating system and runs what is chosen there.
 * It answers false where there is none, in a browser: then the screen opens its own menu.
 */
export function useNativeContextMenu(): (items: readonly NativeMenuItem[]) => Promise<boolean> {
  return showNativeMenu
}

async function showNativeMenu(items: readonly NativeMenuItem[]): Promise<boolean> {
  if (!bridge) return false
  const chosen = await bridge.invoke('show-context-menu', { items: items.map(toHostItem) })
  if (chosen) await findAction(items, chosen)?.onClick()
  return true
}

/** Callbacks cannot leave the page: the host gets the look of an item alone. */
function toHostItem(item: NativeMenuItem): MenuItem {
  if (item.type === 'separator') return { type: 'separator' }
  const { label, enabled } = item
  if (item.type === 'submenu') return { label, enabled, submenu: item.submenu.map(toHostItem) }
  return { id: item.id, label, enabled, icon: item.icon, accelerator: item.accelerator }
}

function findAction(items: readonly NativeMenuItem[], id: string): NativeMenuAction | undefined {
  for (const item of items) {
    if (item.type === 'separator') continue
    const found = item.type === 'submenu' ? findAction(item.submenu, id) : item.id === id && item
    if (found) return found
  }
}
