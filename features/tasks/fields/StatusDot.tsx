/** The colour of a column. */
export const statusColor = (status: { color?: string | null }): string =>
  status.color || 'var(--muted-foreground)'

/** Stands beside the column's name. */
export const StatusDot = ({ status }: { status: { color?: string | null } }) => (
  <span className="size-2 shrink-0 rounded-full" style={{ backgroundColor: statusColor(status) }} />
)
