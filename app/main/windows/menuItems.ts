const MENU_MAX_ITEMS = 50
const MENU_MAX_DEPTH = 2
const ICON_MAX_LENGTH = 200_000
const MENU_ACCELERATOR_RE =
  /^(?:(?:CmdOrCtrl|Command|Cmd|Control|Ctrl|Alt|Option|Shift)\+){0,3}(?:[A-Za-z0-9]|Backspace|Delete|Enter|Return|Escape)$/

export type NativeMenuItem =
  | { type: 'separator' }
  | {
      type?: undefined
      id: string | null
      label: string
      enabled: boolean
      icon?: string
      accelerator?: string
      submenu?: NativeMenuItem[]
    }

/** Keeps of a page's menu what can be shown safely; the page may be repeating a stranger's text. */
export function sanitizeMenuItems(raw: unknown, depth = 0): NativeMenuItem[] {
  if (!Array.isArray(raw) || depth > MENU_MAX_DEPTH) return []
  return raw.slice(0, MENU_MAX_ITEMS).flatMap(entry => sanitizeMenuItem(entry, depth) ?? [])
}

function sanitizeMenuItem(entry: unknown, depth: number): NativeMenuItem | null {
  if (typeof entry !== 'object' || entry === null) return null
  const { type, id, label, enabled, icon, accelerator, submenu } = entry as Record<string, unknown>
  if (type === 'separator') return { type }
  if (typeof label !== 'string') return null
  if (typeof id !== 'string' && !Array.isArray(submenu)) return null
  return {
    id: typeof id === 'string' ? id.slice(0, 100) : null,
    label: label.slice(0, 200),
    enabled: enabled !== false,
    ...(isIcon(icon) && { icon }),
    ...(isAccelerator(accelerator) && { accelerator }),
    ...(Array.isArray(submenu) && { submenu: sanitizeMenuItems(submenu, depth + 1) }),
  }
}

/** Never a file's path: a page could name any file. */
function isIcon(icon: unknown): icon is string {
  return (
    typeof icon === 'string' && icon.startsWith('data:image/png;base64,') && icon.length < ICON_MAX_LENGTH
  )
}

function isAccelerator(accelerator: unknown): accelerator is string {
  return typeof accelerator === 'string' && MENU_ACCELERATOR_RE.test(accelerator)
}
