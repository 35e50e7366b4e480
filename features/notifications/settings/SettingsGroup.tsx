import type { ReactNode } from 'react'
import { NativeGroup } from '@/ui/native'

/** Settings under one sentence. On a narrow screen the controls stand below their names. */
export function SettingsGroup({ text, children }: { text: string; children: ReactNode }) {
  return (
    <section className="space-y-2">
      <p className="px-1 text-xs text-muted-foreground">{text}</p>
      <NativeGroup className="max-md:*:flex-col max-md:*:items-start max-md:*:gap-1.5 max-md:*:py-2.5">
        {children}
      </NativeGroup>
    </section>
  )
}
