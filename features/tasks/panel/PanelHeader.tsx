import type { ReactNode } from 'react'

/** The strip above the task; its right end is left to the button that closes the panel. */
export const PanelHeader = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <header className="flex h-12 shrink-0 items-center gap-1 border-b border-border pr-11 pl-5">
    <div className="min-w-0 flex-1 truncate text-muted-foreground">{title}</div>
    {children}
  </header>
)
