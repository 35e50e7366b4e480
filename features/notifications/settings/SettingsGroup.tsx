import type { ReactNode } from 'react'
import { NativeGroup } from '@/ui/native'

/** Settings under one sentence. Without room beside them the controls stand below their names. */
export function SettingsGroup({ text, children }: { text: string; children: ReactNode }) {
  return (
    <section className="@container space-y-2">
      <p className="px-1 text-xs text-muted-foreground">{text}</p>
      <NativeGroup className="@max-lg:*:flex-col @max-lg:*:items-start @max-lg:*:gap-1.5 @max-lg:*:py-2.5">
        {children}
      </NativeGroup>
    </section>
  )
}
