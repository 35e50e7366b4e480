import { useEffect } from 'react'
import { cn } from '@/core/cn'
import { userDisplayName } from '@/core/text/text'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useUsersStore } from '@/features/directory/usersStore'
import { NATIVE_TH_CLASS } from '@/ui/native'
import { TableScroller } from '@/ui/table/TableScroller'
import { formatTalkTime } from '../analyticsTexts'
import type { AgentStats } from '../reportsClient'

/** Who took how many calls, in the order of the service. */
export function AgentTable({ agents }: { agents: readonly AgentStats[] }) {
  const users = useUsersStore(s => s.allUsers)
  const isUnknown = users.length === 0
  useEffect(() => {
    if (isUnknown) void useUsersStore.getState().fetchAllUsers()
  }, [isUnknown])
  if (agents.length === 0) {
    return <p className="py-10 text-center text-muted-foreground">No calls in this period</p>
  }

  const nameOf = (uuid: string) => {
    const user = users.find(user => user.uuid === uuid)
    return user ? userDisplayName(user) : 'Unknown agent'
  }
  const hasInternal = agents.some(({ internal }) => internal > 0)
  const columns: [name: string, text: (agent: AgentStats) => string][] = [
    ['Calls', agent => agent.totalCalls.toLocaleString()],
    ['Inbound', agent => agent.inbound.toLocaleString()],
    ['Outbound', agent => agent.outbound.toLocaleString()],
    ...(hasInternal
      ? [['Internal', agent => agent.internal.toLocaleString()] as [string, (agent: AgentStats) => string]]
      : []),
    ['Avg. Talk', agent => formatTalkTime(agent.avgTalkSeconds)],
    ['Talk Time', agent => `${Math.floor(agent.talkSeconds / 60 + 0.5).toLocaleString()} min`],
  ]
  return (
    <TableScroller label="Agents" className="-mx-4">
      <table className="w-full min-w-[640px] text-right tabular-nums">
        <thead className="text-2xs text-muted-foreground">
          <tr className="[&>th]:border-b [&>th]:border-border">
            <th className={cn(NATIVE_TH_CLASS, 'pl-4 text-left')}>Agent</th>
            {columns.map(([name]) => (
              <th key={name} className={cn(NATIVE_TH_CLASS, 'text-right last:pr-4')}>
                {name}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {agents.map(agent => (
            <tr
              key={agent.userUuid}
              className="hover:bg-foreground/4 [&:not(:last-child)>td]:border-b [&>td]:border-border/70"
            >
              <td className="py-1.5 pl-4 text-left">
                <span className="flex items-center gap-2.5 font-medium">
                  <CompanyUserAvatar uuid={agent.userUuid} size="sm" />
                  {nameOf(agent.userUuid)}
                </span>
              </td>
              {columns.map(([name, text], index) => (
                <td key={name} className={cn('px-3 py-1.5 last:pr-4', index > 0 && 'text-muted-foreground')}>
                  {text(agent)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroller>
  )
}
