/** Offered for a department; the first is that of a new one. */
export const DEPARTMENT_COLORS = [
  '#6366f1',
  '#8b5cf6',
  '#ec4899',
  '#ef4444',
  '#f97316',
  '#eab308',
  '#22c55e',
  '#14b8a6',
  '#3b82f6',
  '#06b6d4',
  '#64748b',
  '#a16207',
] as const

/** The little square before a department's name. */
export function DepartmentMark({ color }: { color?: string | null }) {
  return (
    <span
      aria-hidden
      className="size-3 shrink-0 rounded-[4px] forced-color-adjust-none"
      style={{ backgroundColor: color || '#64748b' }}
    />
  )
}
