import { excerpt } from '@/core/text/excerpt'

/**
 * A snippet in which the service encloses the words found in `em`. Other markup is left out:
 * the text comes from a stranger's mail, and is only ever shown as text.
 */
export function foundWords(snippet: string | null | undefined): { text: string; isFound: boolean }[] {
  const { body } = new DOMParser().parseFromString(excerpt(snippet ?? ''), 'text/html')
  const texts = document.createTreeWalker(body, NodeFilter.SHOW_TEXT)
  const words: { text: string; isFound: boolean }[] = []
  while (texts.nextNode()) {
    const { data, parentElement } = texts.currentNode as Text
    if (parentElement?.closest('script, style')) continue
    words.push({ text: data, isFound: Boolean(parentElement?.closest('em')) })
  }
  return words
}
