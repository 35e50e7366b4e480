export type TextSegment = { type: 'text'; value: string } | { type: 'link'; value: string; href: string }

/** Cuts a text at its web addresses. The punctuation around an address belongs to the text. */
export function splitLinks(text: string): TextSegment[] {
  const segments: TextSegment[] = []
  const candidates = /\b(?:https?:\/\/|www\.)[^\s<>"']+/gi
  let end = 0
  for (let found = candidates.exec(text); found; found = candidates.exec(text)) {
    const value = trimAddress(found[0])
    if (!value) continue
    if (found.index > end) segments.push({ type: 'text', value: text.slice(end, found.index) })
    segments.push({ type: 'link', value, href: /^https?:\/\//i.test(value) ? value : `https://${value}` })
    end = found.index + value.length
    candidates.lastIndex = end
  }
  if (end < text.length) segments.push({ type: 'text', value: text.slice(end) })
  return segments
}

function trimAddress(candidate: string): string {
  let address = candidate.replace(/[.,;:!?)\]}'"]+$/, '')
  const opened = candidate.split('(').length
  // "(see www.example.com/a_(b))" keeps the parenthesis that the address itself opened.
  while (candidate[address.length] === ')' && opened > address.split(')').length) address += ')'
  return address
}

const untouched = 'a, code, pre, style, script'

/** Turns the web addresses in the text of a page fragment into links that open in a new window. */
export function linkifyTextNodes(root: Element | Document | DocumentFragment): void {
  const document = root.ownerDocument ?? (root as Document)
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  const nodes: Text[] = []
  while (walker.nextNode()) nodes.push(walker.currentNode as Text)

  for (const node of nodes) {
    if (node.parentElement?.closest(untouched)) continue
    const segments = splitLinks(node.data)
    if (!segments.some(segment => segment.type === 'link')) continue
    node.replaceWith(
      ...segments.map(segment => {
        if (segment.type === 'text') return segment.value
        const link = document.createElement('a')
        link.href = segment.href
        link.target = '_blank'
        link.rel = 'noopener noreferrer'
        link.textContent = segment.value
        return link
      }),
    )
  }
}
