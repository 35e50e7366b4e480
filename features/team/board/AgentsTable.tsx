import { UsersRound } from 'lucide-react'
import type { User } from '@/core/records'
import type { MonitorMode } from '@/features/softphone/monitorModes'
import { AgentLine } from './AgentLine'
import { type AgentRow, shownCallOf } from './agentRows'
import { BoardMessage, BoardTable } from './BoardTable'
import type { DepartmentsByUser } from './directory'
import type { Joining } from './LiveCallsTable'
import { useTabStop } from './useTabStop'

/** Have to stay the same, or every line draws itself anew. */
export interface Reaching {
  onCall(agent: User): void
  onMessage(agent: User): void
}

interface AgentsTableProps extends Joining, Reaching {
  agents: readonly AgentRow[]
  /** Of the leg that is listened to. */
  monitoredUuid: string | null
  monitorMode: MonitorMode
  canCall: boolean
  currentUserUuid: string | undefined
  departmentsByUser: DepartmentsByUser
  /** The search or the status leaves somebody out. */
  filtered: boolean
  isWide: boolean
}

const columns = [
  ['Member', 'w-[25%]'],
  ['Role', 'w-26'],
  ['Department', 'w-[14%]'],
  ['Status', 'w-28'],
  ['Active call', ''],
  ['Actions', 'w-57'],
] as const

/** Everybody in the company: who is there, and who talks to whom. */
export function AgentsTable(props: AgentsTableProps) {
  const { agents, monitoredUuid, monitorMode, currentUserUuid, departmentsByUser, filtered, ...line } = props
  const { tabStop, listProps } = useTabStop(agents.map(({ user }) => lineKeyOf(user)))
  if (agents.length === 0) {
    return filtered ? (
      <BoardMessage
        icon={<UsersRound />}
        title="No agents match"
        hint="Try another status or clear the search."
      />
    ) : (
      <BoardMessage
        icon={<UsersRound />}
        title="No team members yet"
        hint="Members show up here once they're added."
      />
    )
  }
  return (
    <BoardTable label="Agents" columns={line.isWide ? columns : null} listProps={listProps}>
      {agents.map(({ user, activity, lastSeen, calls }) => {
        const call = shownCallOf(calls, monitoredUuid)
        return (
          <AgentLine
            key={lineKeyOf(user)}
            user={user}
            activity={activity}
            lastSeen={lastSeen}
            call={call}
            moreCalls={Math.max(0, calls.length - 1)}
            monitorMode={call && call.uuid === monitoredUuid ? monitorMode : null}
            isOwn={user.uuid === currentUserUuid}
            departments={departmentsByUser.get(user)}
            tabIndex={lineKeyOf(user) === tabStop ? 0 : -1}
            {...line}
          />
        )
      })}
    </BoardTable>
  )
}

export const lineKeyOf = ({ uuid, id }: User): string => uuid || String(id)
