import { useCallback, useMemo, useState } from 'react'
import { createPortal } from 'react-dom'
import { cn } from '@/core/cn'
import { sanitizeHtmlWithExternalLinks } from '@/core/text/sanitizeHtml'
import { UserAvatarTooltip } from '@/features/directory/UserAvatarTooltip'
import { useUsersStore } from '@/features/directory/usersStore'
import { LongText } from '@/ui/LongText'
import { mentionedName, mentionPattern } from '../../mentions'
import '@/ui/editor/richText.css'

interface MessageHtmlProps {
  html: string
  /** A blank at the end of the last line: room for the time, which stands there. */
  endClass?: string
  /** On the blue of an own bubble. */
  onPrimary?: boolean
  className?: string
}

const FORBIDDEN = ['form', 'input', 'button', 'textarea', 'select']

/** What a colleague wrote, as it was written. */
export function MessageHtml({ html, ...props }: MessageHtmlProps) {
  return (
    <LongText text={html} title="Message" className={props.className}>
      {text => <WrittenHtml html={text} {...props} />}
    </LongText>
  )
}

function WrittenHtml({ html, ...props }: MessageHtmlProps) {
  const safe = useMemo(
    () => sanitizeHtmlWithExternalLinks(html, { FORBID_TAGS: FORBIDDEN }, { linkify: true }),
    [html],
  )
  // Another text is another element: the mentions lie in it.
  return <SafeHtml key={safe} html={safe} {...props} />
}

function SafeHtml({ html, endClass, onPrimary = false, className }: MessageHtmlProps) {
  const [mentions, setMentions] = useState<readonly Mentioned[]>([])
  const prepare = useCallback(
    (text: HTMLElement | null) => {
      if (!text || text.dataset.prepared) return
      text.dataset.prepared = 'true'
      if (endClass)
        lastLine(text).append(Object.assign(document.createElement('span'), { className: endClass }))
      const found = markMentions(text)
      if (found.length > 0) setMentions(found)
    },
    [endClass],
  )
  return (
    <>
      <div
        ref={prepare}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: it went through the sanitiser
        dangerouslySetInnerHTML={{ __html: html }}
        className={cn(
          // A stranger's styles may draw nothing outside of the message.
          'rich-text min-w-0 contain-paint',
          !/<[a-z]/i.test(html) && 'whitespace-pre-wrap',
          onPrimary && '[--rich-text-fill:rgb(255_255_255/.18)] [--rich-text-link:currentColor]',
          className,
        )}
      />
      {mentions.map(({ uuid, place }, index) => createPortal(<Mention uuid={uuid} />, place, String(index)))}
    </>
  )
}

interface Mentioned {
  uuid: string
  place: HTMLElement
}

/** Makes places for names, in the text alone: a uuid in a link's address is part of that address. */
function markMentions(text: HTMLElement): Mentioned[] {
  const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
  const nodes: Text[] = []
  while (walker.nextNode()) nodes.push(walker.currentNode as Text)
  const found: Mentioned[] = []
  for (const node of nodes) {
    // Every second piece is a uuid.
    const pieces = node.data.split(mentionPattern)
    if (pieces.length === 1) continue
    const marked = pieces.map((piece, index) => {
      if (index % 2 === 0) return piece
      const place = document.createElement('span')
      found.push({ uuid: piece, place })
      return place
    })
    node.replaceWith(...marked)
  }
  return found
}

const LINES = 'p, li, ul, ol, div, blockquote, h1, h2, h3, h4, h5, h6'

function lastLine(text: Element): Element {
  const last = text.lastElementChild
  return last?.matches(LINES) && !last.nextSibling ? lastLine(last) : text
}

function Mention({ uuid }: { uuid: string }) {
  const name = useUsersStore(s => mentionedName(uuid, s.usersByUuid))
  return (
    <UserAvatarTooltip userUuid={uuid} side="top">
      <span className="rounded bg-(--rich-text-fill,var(--color-accent)) px-1 font-medium">@{name}</span>
    </UserAvatarTooltip>
  )
}
