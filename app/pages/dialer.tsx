import { HiddenRoutePinGate } from '@/features/dialer/HiddenRoutePinGate'
import { Later } from '@/ui/Later'
import { LoadingPage } from '@/ui/LoadingPage'

const loadPage = () => import('@/features/dialer/page/ParallelDialerPage')

export default function Dialer() {
  return (
    <HiddenRoutePinGate>
      <Later load={loadPage} instead={<LoadingPage>Loading dialer…</LoadingPage>} />
    </HiddenRoutePinGate>
  )
}
