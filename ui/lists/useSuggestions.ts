import { type KeyboardEvent, useEffect, useId, useState } from 'react'

interface SuggestionSettings<T> {
  /** What the list is called. */
  label: string
  items: readonly T[]
  /** What makes an item the same one when the list is built anew. */
  keyOf(item: T): string | number
  /** The text that is searched for; once it changes, nothing is marked by the arrow keys any more. */
  text: string
  isOpen: boolean
  onChoose(item: T): void
  /** Escape closes the list, and only the list. Left out, whatever holds the list sees to that. */
  onClose?(): void
  /** Enter takes the first item at once. Else only what the arrow keys have marked, and stays the field's own. */
  marksFirst?: boolean
  /** Tab chooses as Enter does. */
  takesTab?: boolean
}

const nothing = { text: '', key: undefined as string | number | undefined, isByKey: false }

/**
 * A text field that keeps the focus while a list below offers what fits. The arrow keys mark an
 * item and Enter chooses it; an Enter that only ends the writing of a Japanese word does nothing.
 *
 *     const list = useSuggestions({ label, items, keyOf, text, isOpen, onChoose, onClose })
 *     <input {...list.fieldProps} onKeyDown={event => list.takeKey(event) || others(event)} />
 *     {isOpen && <div {...list.listProps}>{items.map((_, index) => <div {...list.optionProps(index)} />)}</div>}
 */
export function useSuggestions<T>(settings: SuggestionSettings<T>) {
  const { label, items, keyOf, text, isOpen, onChoose, onClose, marksFirst, takesTab } = settings
  const id = useId()
  const [mark, setMark] = useState(nothing)
  const found =
    mark.text === text && mark.key !== undefined ? items.findIndex(item => keyOf(item) === mark.key) : -1
  const marked = found < 0 && marksFirst && items.length > 0 ? 0 : found
  const optionId = (index: number) => `${id}-${index}`

  const shownByKey = isOpen && mark.isByKey ? marked : -1
  useEffect(() => {
    if (shownByKey >= 0) document.getElementById(`${id}-${shownByKey}`)?.scrollIntoView({ block: 'nearest' })
  }, [id, shownByKey])

  const setMarked = (item: T, isByKey: boolean) => setMark({ text, key: keyOf(item), isByKey })

  /** Whether the list had use for the key, which is then used up. */
  function takeKey(event: KeyboardEvent): boolean {
    if (!isOpen || event.nativeEvent.isComposing) return false
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    const chosen = items[marked]
    if (step && items.length > 0) {
      const from = marked < 0 && step < 0 ? items.length : marked
      setMarked(items[(from + step + items.length) % items.length]!, true)
    } else if (chosen && (event.key === 'Enter' || (takesTab && event.key === 'Tab'))) onChoose(chosen)
    else if (event.key === 'Escape' && onClose) onClose()
    else return false
    event.preventDefault()
    // A dialog or an editor around would take it too.
    event.stopPropagation()
    return true
  }

  return {
    marked,
    takeKey,
    /** For a pointer that comes over the item. */
    mark: (item: T) => setMarked(item, false),

    fieldProps: {
      'aria-autocomplete': 'list',
      'aria-controls': isOpen ? id : undefined,
      'aria-activedescendant': isOpen && marked >= 0 ? optionId(marked) : undefined,
    } as const,

    listProps: { id, role: 'listbox', 'aria-label': label } as const,

    optionProps: (index: number) =>
      ({
        id: optionId(index),
        role: 'option',
        'aria-selected': index === marked,
        // The field keeps the focus and its caret.
        onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
        onClick: () => onChoose(items[index]!),
      }) as const,
  }
}
