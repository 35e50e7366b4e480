import { useState } from 'react'
import { cn } from '@/core/cn'
import { attachmentUrl } from '../../attachmentFiles'
import type { ChatGif } from '../../chatRecords'

/** A GIF in its place; its size is known before it is loaded. */
export function GifImage({ gif, className }: { gif: ChatGif; className?: string }) {
  const url = attachmentUrl(gif.gifUrl)
  const [isBroken, setBroken] = useState(!url)
  if (isBroken) return <div className="px-4 py-6 text-center text-muted-foreground">GIF</div>
  return (
    <img
      src={url}
      alt={gif.title || 'GIF'}
      width={gif.width}
      height={gif.height}
      loading="lazy"
      onError={() => setBroken(true)}
      className={cn('h-auto object-cover', className)}
    />
  )
}
