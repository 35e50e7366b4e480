import { useMemo } from 'react'
import { cn } from '@/core/cn'
import { splitLinks } from '@/core/text/splitLinks'

/** Plain text whose web addresses can be clicked; the row or bubble around it does not notice. */
export function LinkifiedText({ text, linkClassName }: { text: string; linkClassName?: string }) {
  const segments = useMemo(() => splitLinks(text), [text])
  return segments.map((segment, i) =>
    segment.type === 'text' ? (
      segment.value
    ) : (
      <a
        key={i}
        href={segment.href}
        target="_blank"
        rel="noopener noreferrer"
        onClick={event => event.stopPropagation()}
        className={cn('wrap-anywhere underline underline-offset-2 hover:opacity-80', linkClassName)}
      >
        {segment.value}
      </a>
    ),
  )
}
