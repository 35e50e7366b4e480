import { CircleAlert, UsersRound } from 'lucide-react'
import { type DepartmentsByUser, keyOf } from '@/features/directory/directory'
import { useUsersStore } from '@/features/directory/usersStore'
import type { MonitorMode } from '@/features/softphone/monitorModes'
import { Button } from '@/ui/controls/Button'
import { EmptyState } from '@/ui/EmptyState'
import { AgentLine } from './AgentLine'
import { type AgentRow, type Reaching, shownCallOf } from './agentRows'
import { BoardTable, cardClass } from './BoardTable'
import type { Joining } from './LiveCallsTable'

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
  scroller: HTMLElement
}

const columns = [
  ['Member', 'w-[23%]'],
  ['Role', 'w-25'],
  ['Department', 'w-[12%]'],
  ['Status', 'w-27'],
  ['Active call', ''],
  ['Actions', 'w-54'],
] as const

/** Everybody in the company: who is there, and who talks to whom. */
export function AgentsTable(props: AgentsTableProps) {
  const { agents, monitoredUuid, monitorMode, currentUserUuid, departmentsByUser, ...others } = props
  const { filtered, scroller, ...line } = others
  if (agents.length === 0) return <NoAgents filtered={filtered} />
  return (
    <BoardTable
      label="Agents"
      lines={agents}
      keyOf={({ user }) => keyOf(user)}
      lineHeight={line.isWide ? 52 : 50}
      columns={line.isWide ? columns : null}
      scroller={scroller}
    >
      {({ user, activity, lastSeen, calls }, tabIndex) => {
        const call = shownCallOf(calls, monitoredUuid)
        return (
          <AgentLine
            user={user}
            activity={activity}
            lastSeen={lastSeen}
            call={call}
            moreCalls={Math.max(0, calls.length - 1)}
            monitorMode={call && call.uuid === monitoredUuid ? monitorMode : null}
            isOwn={user.uuid === currentUserUuid}
            departments={departmentsByUser.get(user)}
            tabIndex={tabIndex}
            {...line}
          />
        )
      }}
    </BoardTable>
  )
}

function NoAgents({ filtered }: Pick<AgentsTableProps, 'filtered'>) {
  const error = useUsersStore(s => s.allUsersError)
  if (filtered) {
    return (
      <EmptyState
        className={cardClass}
        icon={<UsersRound />}
        title="No agents match"
        hint="Try another status or clear the search."
      />
    )
  }
  if (error) {
    return (
      <EmptyState
        role="alert"
        className={cardClass}
        icon={<CircleAlert className="text-destructive" />}
        title="The team could not be loaded"
        hint={error}
      >
        <Button variant="outline" size="sm" onClick={() => void useUsersStore.getState().fetchAllUsers()}>
          Try again
        </Button>
      </EmptyState>
    )
  }
  return (
    <EmptyState
      className={cardClass}
      icon={<UsersRound />}
      title="No team members yet"
      hint="Members show up here once they're added."
    />
  )
}
