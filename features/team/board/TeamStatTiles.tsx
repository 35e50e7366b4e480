import { Headset, Hourglass, type LucideIcon, PhoneCall, PhoneIncoming, UsersRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { ElapsedTimer } from '../ElapsedTimer'
import type { TeamStats } from './agentRows'

/** The team in five figures. */
export function TeamStatTiles(stats: TeamStats) {
  const { online, total, onCall, liveCalls, inbound, outbound, ringing, longestSince, longestWith } = stats
  return (
    <dl className="grid grid-cols-2 gap-3 @2xl:grid-cols-5">
      <Tile icon={UsersRound} label="Agents online" detail={`of ${total} in the team`}>
        {online}
      </Tile>
      <Tile
        icon={Headset}
        label="On a call"
        detail={online > 0 ? `${Math.round((onCall * 100) / online)}% of online agents` : 'no agents online'}
      >
        {onCall}
      </Tile>
      <Tile icon={PhoneCall} label="Live calls" detail={`${inbound} inbound · ${outbound} outbound`}>
        {liveCalls}
      </Tile>
      <Tile
        icon={PhoneIncoming}
        label="Ringing"
        detail={ringing > 0 ? 'waiting to be answered' : 'nothing waiting'}
        className={cn(ringing > 0 && 'text-hold')}
      >
        {ringing}
      </Tile>
      <Tile icon={Hourglass} label="Longest call" detail={longestWith ?? 'no calls in progress'}>
        {longestSince === null ? '—' : <ElapsedTimer since={longestSince} />}
      </Tile>
    </dl>
  )
}

interface TileProps {
  icon: LucideIcon
  label: string
  detail: string
  className?: string
  children: ReactNode
}

function Tile({ icon: Icon, label, detail, className, children }: TileProps) {
  return (
    <div className="min-w-0 rounded-xl bg-card px-3 py-3 @4xl:px-4 shadow-card ring-1 ring-border last:col-span-2 @2xl:last:col-span-1">
      <dt className="flex items-center gap-1.5 text-xs text-muted-foreground">
        <Icon className="size-3.5 shrink-0" />
        <span className="truncate">{label}</span>
      </dt>
      <dd className={cn('mt-1 text-title font-semibold tracking-tight tabular-nums', className)}>
        {children}
      </dd>
      <dd className="line-clamp-2 text-2xs text-balance wrap-anywhere text-muted-foreground">{detail}</dd>
    </div>
  )
}
