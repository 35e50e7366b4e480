import { type ReactNode, useState } from 'react'
import { cn } from '@/core/cn'
import { Dialog, DialogContent, DialogTitle } from './overlays/Dialog'

/** With more of it a list would stand still for seconds. */
const MOST_DRAWN = 10_000

interface LongTextProps {
  /** Plain, or HTML: what is cut of that closes by itself. */
  text: string
  title: string
  /** Of the text as well: the button below it has the same edges. */
  className?: string
  children(text: string): ReactNode
}

/** What strangers may have made very long: its beginning in a list, all of it in a dialog. */
export function LongText({ text, title, className, children }: LongTextProps) {
  const [isOpen, setOpen] = useState(false)
  if (text.length <= MOST_DRAWN) return children(text)
  return (
    <>
      {children(text.slice(0, MOST_DRAWN))}
      <button
        type="button"
        onClick={() => setOpen(true)}
        className={cn(
          'block rounded text-left font-medium underline underline-offset-2 outline-none hover:opacity-80 focus-visible:ring-[3px] focus-visible:ring-ring/50',
          className,
        )}
      >
        Show all
      </button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent aria-describedby={undefined} className="max-w-2xl">
          <DialogTitle>{title}</DialogTitle>
          {children(text)}
        </DialogContent>
      </Dialog>
    </>
  )
}
