/** Whoever presses Enter twice, or for something else, does so within that time. */
const MOMENT = 1000

let place: EventTarget | null = null
let arrivedAt = Number.NEGATIVE_INFINITY
/** The last thing done was a click, or a key that only leads on or back: Enter is then meant for where that led. */
let isLed = false

/** A text can go on in a new box, as when its conversation comes in. */
const textOrPlace = (target: EventTarget | null) =>
  target instanceof HTMLTextAreaElement ? target.value : target

window.addEventListener('focusin', ({ target }) => {
  // Back from another window the user goes on.
  if (textOrPlace(target) !== textOrPlace(place))
    arrivedAt = isLed ? Number.NEGATIVE_INFINITY : performance.now()
  place = target
})
window.addEventListener(
  'keydown',
  ({ key, repeat }) => {
    isLed = key === 'Tab' || key === 'Escape'
    // However long it is held.
    if (repeat && key === 'Enter' && hasJustArrived()) arrivedAt = performance.now()
  },
  true,
)
window.addEventListener('blur', () => {
  isLed = false
})
// Whoever types or clicks there knows where the focus is.
for (const type of ['input', 'paste', 'pointerup']) {
  window.addEventListener(
    type,
    () => {
      arrivedAt = Number.NEGATIVE_INFINITY
      isLed = type === 'pointerup'
    },
    true,
  )
}

/**
 * Whether the focus came a moment ago, and nothing was typed since. An Enter then was meant for what had the focus
 * before: it would send a half-written text.
 */
export const hasJustArrived = () => performance.now() - arrivedAt < MOMENT
