/**
 * Moving a frameless window by the parts of its page that are marked for it. As in
 * Electron the marks count by their place alone: what lies over such a part, a
 * dialog for one, must be marked `no-drag` to get the pointer.
 */
interface DragListener {
  grabbed(): void
  /** How far the pointer has moved since then. */
  moved(x: number, y: number): void
  doubleClicked(): void
}

const swallowed = [
  'pointerup',
  'mousedown',
  'mouseup',
  'click',
  'dblclick',
  'auxclick',
  'contextmenu',
] as const

export function listenForDrags(listener: DragListener) {
  let start: { x: number; y: number } | undefined
  let isOurs = false

  window.addEventListener(
    'pointerdown',
    event => {
      isOurs = !fillsScreen() && dragsAt(event.clientX, event.clientY)
      if (!isOurs) return
      event.stopImmediatePropagation()
      if (event.button !== 0) return
      start = { x: event.screenX, y: event.screenY }
      listener.grabbed()
    },
    { capture: true },
  )
  // Enter and Space make clicks of their own.
  window.addEventListener('keydown', () => (isOurs = false), { capture: true })
  window.addEventListener(
    'pointermove',
    event => {
      if (!start) return
      event.stopImmediatePropagation()
      if (event.buttons === 0) start = undefined
      else listener.moved(event.screenX - start.x, event.screenY - start.y)
    },
    { capture: true },
  )
  for (const kind of swallowed) {
    window.addEventListener(
      kind,
      event => {
        if (!isOurs) return
        event.preventDefault()
        event.stopImmediatePropagation()
        if (kind === 'pointerup') start = undefined
        if (kind === 'dblclick') listener.doubleClicked()
      },
      { capture: true },
    )
  }
}

/** Such a window cannot be moved, and its page gets every click. */
function fillsScreen(): boolean {
  return window.innerWidth === screen.width && window.innerHeight === screen.height
}

/** Of all marked elements at this place the last one in the document decides. */
function dragsAt(x: number, y: number): boolean {
  let drags = false
  for (const element of document.querySelectorAll('*')) {
    const region = getComputedStyle(element).getPropertyValue('app-region')
    if (region !== 'drag' && region !== 'no-drag') continue
    const { left, right, top, bottom } = element.getBoundingClientRect()
    if (x >= left && x < right && y >= top && y < bottom) drags = region === 'drag'
  }
  return drags
}
