import { cn } from '@/core/cn'
import type { ChatGif } from '../../chatRecords'
import { Picture } from './Picture'

/** A GIF in its place; its size is known before it is loaded. */
export function GifImage({ gif, className }: { gif: ChatGif; className?: string }) {
  return (
    <Picture
      url={gif.gifUrl}
      alt={gif.title || 'GIF'}
      width={gif.width}
      height={gif.height}
      className={cn('h-auto object-cover', className)}
    >
      <div className="px-4 py-6 text-center text-muted-foreground">GIF</div>
    </Picture>
  )
}
