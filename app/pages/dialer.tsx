import { lazy, Suspense } from 'react'
import { HiddenRoutePinGate } from '@/features/dialer/HiddenRoutePinGate'

const ParallelDialerPage = lazy(() => import('@/features/dialer/page/ParallelDialerPage'))

export default function Dialer() {
  return (
    <HiddenRoutePinGate>
      <Suspense
        fallback={
          <div className="flex size-full items-center justify-center text-xs text-muted-foreground">
            Loading dialer…
          </div>
        }
      >
        <ParallelDialerPage />
      </Suspense>
    </HiddenRoutePinGate>
  )
}
