import { CircleAlert, Info } from 'lucide-react'
import type { ReactNode } from 'react'

/** Why something did not work, where it was tried. */
export function ErrorNote({ children }: { children: ReactNode }) {
  return (
    <p role="alert" className="flex gap-2 rounded-md bg-destructive/10 px-3 py-2 text-ui text-destructive">
      <CircleAlert aria-hidden className="mt-px size-4 shrink-0" />
      <span className="min-w-0 wrap-anywhere">{children}</span>
    </p>
  )
}

export function InfoNote({ children }: { children: ReactNode }) {
  return (
    <p className="flex gap-2 rounded-md bg-foreground/5 px-3 py-2 text-ui text-muted-foreground">
      <Info aria-hidden className="mt-px size-4 shrink-0" />
      <span className="min-w-0 wrap-anywhere">{children}</span>
    </p>
  )
}
