import { toast } from 'sonner'
import { bridge } from '@/core/desktop/bridge'

/**
 * Says why there is no call, or no change to it. Whoever heard it from the phone knows the reason;
 * whoever asked for the call says the same without it, and it is still said once.
 */
export function tellCallFailure(failure: string, reason?: string): void {
  toast.error(failure, { id: failure, ...(reason && { description: reason }) })
  // The call window has closed by then, and this one may be out of sight.
  bridge?.send('call-failed')
}
