/** Notifier events that change a task board or its columns. */
export const WORKSPACE_EVENTS = [
  'workspace.created',
  'workspace.updated',
  'workspace.deleted',
  'workspace.member_added',
  'workspace.member_removed',
  'status.created',
  'status.updated',
  'status.deleted',
] as const

/** The colour of a board column. */
export function statusColor(status: { color?: string | null }): string {
  return status.color || 'var(--muted-foreground)'
}
