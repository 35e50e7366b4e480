import type { ReactNode } from 'react'

interface PlainFrameProps {
  title: ReactNode
  description?: ReactNode
  children?: ReactNode
}

/** Around the short forms before and after a sign-in. */
export function PlainFrame({ title, description, children }: PlainFrameProps) {
  return (
    <main className="flex h-dvh flex-col overflow-y-auto px-6 py-12">
      <div className="m-auto w-full max-w-sm">
        <img src="/icon.svg" alt="Marnu" className="mb-6 size-9" />
        <h1 className="text-2xl font-semibold tracking-tight wrap-anywhere">{title}</h1>
        {description && <p className="mt-1.5 text-sm text-muted-foreground wrap-anywhere">{description}</p>}
        <div className="mt-6">{children}</div>
      </div>
    </main>
  )
}
