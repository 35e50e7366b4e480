import type { MenuEntry } from './menuEntry'

/**
 * A context menu drawn in the page that asked, as near to a native one as it can
 * be: it takes no focus, and the page sees none of the events that belong to it.
 */
interface PageMenuEntry extends Omit<MenuEntry, 'submenu'> {
  submenu?: PageMenuEntry[]
}

interface Level {
  list: HTMLUListElement
  entries: PageMenuEntry[]
  /** The items chosen on the way here. */
  path: number[]
  marked: number
}

const style = new CSSStyleSheet()
style.replaceSync(`
  :host { all: initial; position: fixed; inset: 0; width: auto; height: auto; border: 0; background: none;
    color-scheme: light dark; font: 13px system-ui, sans-serif; }
  ul { position: fixed; margin: 0; padding: 4px; list-style: none; min-width: 170px; box-sizing: border-box;
    max-height: 100vh; overflow: auto; border-radius: 8px; color: light-dark(#1d1d1f, #ececee);
    background: light-dark(#fbfbfc, #2b2b2e); border: 1px solid light-dark(#0002, #fff2); box-shadow: 0 8px 24px #0004; }
  li { display: flex; align-items: center; gap: 8px; padding: 4px 10px; border-radius: 5px; white-space: nowrap; cursor: default; }
  li[data-marked] { background: #2f6fde; color: #fff; }
  li[aria-disabled] { opacity: .45; }
  li span { margin-left: auto; padding-left: 24px; opacity: .6; }
  li[role=separator] { height: 1px; margin: 4px 10px; padding: 0; background: light-dark(#0002, #fff2); }
  img { width: 16px; height: 16px; }
`)

let pointer = { x: 0, y: 0 }
let open: { host: HTMLElement; levels: Level[]; answer(path: number[] | null): void } | undefined

/** Resolves to the way to the chosen item, or to null. */
export function showPageMenu(text: string): Promise<number[] | null> {
  close(null)
  const host = document.createElement('div')
  const root = host.attachShadow({ mode: 'open' })
  root.adoptedStyleSheets = [style]
  // In the top layer, above the page's own dialogs.
  host.popover = 'manual'
  document.documentElement.append(host)
  host.showPopover()
  return new Promise(answer => {
    open = { host, levels: [], answer }
    addLevel(JSON.parse(text), [], pointer)
  })
}

function close(path: number[] | null) {
  open?.host.remove()
  open?.answer(path)
  open = undefined
}

function addLevel(entries: PageMenuEntry[], path: number[], at: { x: number; y: number }) {
  const list = document.createElement('ul')
  list.role = 'menu'
  list.append(...entries.map((entry, index) => drawItem(entry, [...path, index])))
  open?.host.shadowRoot?.append(list)
  open?.levels.push({ list, entries, path, marked: -1 })
  const { width, height } = list.getBoundingClientRect()
  list.style.left = `${Math.max(0, Math.min(at.x, innerWidth - width))}px`
  list.style.top = `${Math.max(0, Math.min(at.y, innerHeight - height))}px`
}

function drawItem({ label, type, enabled, icon, accelerator }: PageMenuEntry, path: number[]) {
  const item = document.createElement('li')
  item.role = type === 'separator' ? 'separator' : 'menuitem'
  if (type === 'separator') return item
  item.dataset.path = path.join('.')
  if (!enabled) item.ariaDisabled = 'true'
  if (icon) item.append(Object.assign(new Image(), { src: icon, alt: '' }))
  item.append(label)
  const hint = type === 'submenu' ? '▸' : accelerator?.replace(/CmdOrCtrl|Control/, 'Ctrl')
  if (hint)
    item.append(Object.assign(document.createElement('span'), { textContent: hint, ariaHidden: 'true' }))
  return item
}

/** Marks the item, opens what lies below it and closes what lay below its neighbours. */
function mark(path: number[], { opens = true } = {}) {
  const level = open?.levels[path.length - 1]
  const index = path.at(-1)
  if (!open || !level || index === undefined || level.marked === index) return
  for (const deeper of open.levels.splice(path.length)) deeper.list.remove()
  level.marked = index
  for (const [place, item] of [...level.list.children].entries())
    item.toggleAttribute('data-marked', place === index)
  if (opens) enter(level)
}

function enter(level: Level): boolean {
  const entry = level.entries[level.marked]
  if (!entry?.submenu || !entry.enabled || open?.levels.at(-1) !== level) return false
  const { right, top } = level.list.children[level.marked]!.getBoundingClientRect()
  addLevel(entry.submenu, [...level.path, level.marked], { x: right, y: top - 5 })
  return true
}

function choose(path: number[]) {
  const entry = open?.levels[path.length - 1]?.entries[path.at(-1)!]
  if (entry?.enabled && !entry.submenu) close(path)
}

function byKey(key: string) {
  const level = open?.levels.at(-1)
  if (!open || !level) return
  if (key === 'ArrowDown' || key === 'ArrowUp') {
    const step = key === 'ArrowDown' ? 1 : -1
    const count = level.entries.length
    const isFree = (index: number) =>
      level.entries[index]?.type !== 'separator' && level.entries[index]?.enabled
    let next = level.marked < 0 && step < 0 ? 0 : level.marked
    for (let tried = 0; tried < count; tried++) {
      next = (next + step + count) % count
      if (isFree(next)) return mark([...level.path, next], { opens: false })
    }
  } else if (
    key === 'ArrowRight' ||
    ((key === 'Enter' || key === ' ') && level.entries[level.marked]?.submenu)
  ) {
    if (enter(level)) byKey('ArrowDown')
  } else if (key === 'Enter' || key === ' ') {
    if (level.marked >= 0) choose([...level.path, level.marked])
  } else if (key === 'Escape' || key === 'ArrowLeft') {
    if (open.levels.length > 1) open.levels.pop()?.list.remove()
    else if (key === 'Escape') close(null)
  }
}

const pointerEvents = [
  'pointerdown',
  'pointerup',
  'pointermove',
  'mousedown',
  'mouseup',
  'mousemove',
  'click',
] as const

/** Before the page's scripts run: the menu's listeners must be the first on the window. */
export function listenForMenus() {
  for (const kind of [...pointerEvents, 'auxclick', 'contextmenu', 'wheel'] as const) {
    window.addEventListener(kind, event => onPointer(event), { capture: true })
  }
  for (const kind of ['keydown', 'keyup', 'keypress'] as const) {
    window.addEventListener(
      kind,
      event => {
        if (!open) return
        event.preventDefault()
        event.stopImmediatePropagation()
        if (kind === 'keydown') byKey(event.key)
      },
      { capture: true },
    )
  }
  window.addEventListener('blur', event => event.target === window && close(null))
}

function onPointer(event: MouseEvent) {
  pointer = { x: event.clientX, y: event.clientY }
  if (!open) return
  event.stopImmediatePropagation()
  if (event.type !== 'wheel') event.preventDefault()
  const item = event.composedPath().find(node => node instanceof HTMLLIElement && node.dataset.path)
  const path = item instanceof HTMLLIElement ? item.dataset.path!.split('.').map(Number) : undefined
  if (path && event.type === 'pointermove') mark(path)
  else if (path && event.type === 'click') choose(path)
  else if (event.type === 'pointerdown' && event.composedPath()[0] === open.host) close(null)
}
