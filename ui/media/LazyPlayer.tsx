import { lazy, Suspense } from 'react'
import { cn } from '@/core/cn'
import { Skeleton } from '../Skeleton'
import type { PlayerProps } from './Player'

const Player = lazy(() => import('./Player'))

interface LazyPlayerProps extends PlayerProps {
  /** Until then a grey bar holds the place. */
  ready?: boolean
}

/** A player whose code loads when the first one shows. */
export function LazyPlayer({ ready = true, className, ...props }: LazyPlayerProps) {
  const placeholder = <Skeleton className="h-10 w-full rounded-md bg-muted" />
  return (
    <div className={cn('media-player', `media-player--${props.kind}`, className)}>
      {ready ? (
        <Suspense fallback={placeholder}>
          <Player {...props} />
        </Suspense>
      ) : (
        placeholder
      )}
    </div>
  )
}
