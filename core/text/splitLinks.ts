type TextSegment = { type: 'text'; value: string } | { type: 'link'; value: string; href: string }

const address = /\b(?:https?:\/\/|www\.)[^\s<>"']+/gi
const prefixOnly = /^(?:https?:\/\/|www)$/i
const closers = '.,;:!?)]}\'"'

/** Cuts a text into plain pieces and web addresses; together they are the text again. */
export function splitLinks(text: string): TextSegment[] {
  const segments: TextSegment[] = []
  let done = 0
  for (const match of text.matchAll(address)) {
    const value = trimAddress(match[0])
    if (prefixOnly.test(value)) continue
    if (match.index > done) segments.push({ type: 'text', value: text.slice(done, match.index) })
    const href = /^https?:\/\//i.test(value) ? value : `https://${value}`
    segments.push({ type: 'link', value, href })
    done = match.index + value.length
  }
  if (done < text.length) segments.push({ type: 'text', value: text.slice(done) })
  return segments
}

/** Leaves to the sentence what ends it, but keeps the closing parentheses that the address itself opened. */
function trimAddress(candidate: string): string {
  let end = candidate.length
  while (end > 0 && closers.includes(candidate[end - 1]!)) end--
  const opened = candidate.split('(').length
  let closed = candidate.slice(0, end).split(')').length
  while (opened > closed && candidate[end] === ')') {
    end++
    closed++
  }
  return candidate.slice(0, end)
}

/** Makes the addresses in a page's text links; what is in links, code or scripts stays. */
export function linkifyTextNodes(root: Element | Document | DocumentFragment): void {
  const document = root.ownerDocument ?? (root as Document)
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  const nodes: Text[] = []
  while (walker.nextNode()) {
    const node = walker.currentNode as Text
    if (!node.parentElement?.closest('a, code, pre, style, script')) nodes.push(node)
  }
  for (const node of nodes) {
    const segments = splitLinks(node.data)
    if (segments.some(segment => segment.type === 'link')) {
      node.replaceWith(...segments.map(segment => toNode(segment, document)))
    }
  }
}

function toNode(segment: TextSegment, document: Document): Node | string {
  if (segment.type === 'text') return segment.value
  const link = document.createElement('a')
  link.href = segment.href
  link.target = '_blank'
  link.rel = 'noopener noreferrer'
  link.textContent = segment.value
  return link
}
