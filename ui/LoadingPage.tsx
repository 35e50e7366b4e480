import type { ReactNode } from 'react'

/** In the place of a page whose code is on its way. */
export function LoadingPage({ children }: { children: ReactNode }) {
  return (
    <div
      role="status"
      className="flex size-full animate-late items-center justify-center text-xs text-muted-foreground"
    >
      {children}
    </div>
  )
}
