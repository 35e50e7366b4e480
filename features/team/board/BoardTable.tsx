import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { NATIVE_TH_CLASS } from '@/ui/native'

interface BoardTableProps {
  label: string
  /** Heads with their widths; without a list the lines stand below each other, without columns. */
  columns: readonly (readonly [head: string, width: string])[] | null
  listProps: React.HTMLAttributes<HTMLElement>
  children: ReactNode
}

/** The lines of a list: a table where there is room, else a plain list. */
export function BoardTable({ label, columns, listProps, children }: BoardTableProps) {
  if (!columns) {
    return (
      <ul aria-label={label} className={cardClass} {...listProps}>
        {children}
      </ul>
    )
  }
  return (
    <div className={cardClass}>
      <table aria-label={label} className="w-full table-fixed border-separate border-spacing-0">
        <thead className="text-left text-2xs text-muted-foreground">
          <tr>
            {columns.map(([head, width]) => (
              <th
                key={head}
                scope="col"
                className={cn(NATIVE_TH_CLASS, 'border-b border-border first:pl-4', width)}
              >
                {head === 'Actions' ? <span className="sr-only">{head}</span> : head}
              </th>
            ))}
          </tr>
        </thead>
        <tbody {...listProps}>{children}</tbody>
      </table>
    </div>
  )
}

const cardClass = 'overflow-hidden rounded-xl bg-card shadow-card ring-1 ring-border'

/** In place of the lines. */
export function BoardMessage({ title, hint, icon }: { title: string; hint: string; icon: ReactNode }) {
  return (
    <div className={cn(cardClass, 'flex flex-col items-center gap-1 px-6 py-8 text-center')}>
      <span className="mb-1 text-muted-foreground [&>svg]:size-6">{icon}</span>
      <p className="font-medium">{title}</p>
      <p className="text-xs text-muted-foreground">{hint}</p>
    </div>
  )
}
