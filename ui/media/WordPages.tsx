import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { sanitizeHtmlWithExternalLinks } from '@/core/text/sanitizeHtml'
import '../editor/richText.css'

interface WordPagesProps {
  /** Gives the bytes. For another file mount other pages. */
  read(): Promise<ArrayBuffer>
  /** While it is being read. */
  waiting: ReactNode
  /** For a file that cannot be read. */
  unreadable: ReactNode
}

/** Shows what a Word file says. */
export function WordPages({ read, waiting, unreadable }: WordPagesProps) {
  /** Null when it cannot be read. */
  const [html, setHtml] = useState<string | null>()
  const start = useEffectEvent(() => toHtml(read))
  useEffect(() => {
    let isShown = true
    start().then(
      html => isShown && setHtml(html),
      () => isShown && setHtml(null),
    )
    return () => {
      isShown = false
    }
  }, [])
  if (html === undefined) return waiting
  if (html === null) return unreadable
  return (
    <div className="h-full w-full max-w-4xl overflow-y-auto rounded-lg bg-white text-black contain-paint">
      <div
        // biome-ignore lint/security/noDangerouslySetInnerHtml: it went through the sanitiser
        dangerouslySetInnerHTML={{ __html: html }}
        className="rich-text px-8 py-10 text-base leading-[1.7] [--rich-text-link:#2858c4] [font-family:Georgia,serif] sm:px-16 [&_img]:max-w-full [&_td]:border [&_td]:border-black/20 [&_td]:px-2 [&_td]:py-1"
      />
    </div>
  )
}

async function toHtml(read: WordPagesProps['read']): Promise<string> {
  const [{ default: mammoth }, arrayBuffer] = await Promise.all([import('mammoth'), read()])
  const { value } = await mammoth.convertToHtml({ arrayBuffer })
  return sanitizeHtmlWithExternalLinks(value)
}
