import { CompanyUserAvatar } from '@/features/directory/UserAvatar'

const MAX_SHOWN = 3

/** Who has the task, as a row of faces. */
export function TaskAssignees({ uuids }: { uuids: readonly string[] }) {
  if (uuids.length === 0) return null
  return (
    <span className="flex items-center -space-x-1">
      {uuids.slice(0, MAX_SHOWN).map(uuid => (
        <CompanyUserAvatar key={uuid} uuid={uuid} size="xs" withTooltip className="ring-2 ring-card" />
      ))}
      {uuids.length > MAX_SHOWN && (
        <span className="flex size-6 items-center justify-center rounded-full bg-secondary text-[10px] font-medium tabular-nums ring-2 ring-card">
          +{uuids.length - MAX_SHOWN}
        </span>
      )}
    </span>
  )
}
