import type { ReactNode } from 'react'
import { NativeGroup } from '@/ui/native'

/** Settings under one sentence. */
export function SettingsGroup({ text, children }: { text: string; children: ReactNode }) {
  return (
    <section className="@container space-y-2">
      <p className="px-1 text-xs text-muted-foreground">{text}</p>
      <NativeGroup>{children}</NativeGroup>
    </section>
  )
}
