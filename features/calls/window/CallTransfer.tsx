import type { ActiveCall } from '@/features/softphone/activeCall'
import { TransferCallModal } from './TransferCallModal'

interface CallTransferProps {
  /** The call to pass on; without one the dialog is closed, also when the call has just ended. */
  call: ActiveCall | undefined
  onClose(): void
  /** A call that still rings is sent on. */
  onDeflect(callId: string, extension: string): void
  /** An answered one is handed over. */
  onTransfer(callId: string, extension: string): void
}

/** Passes a live call to a colleague. */
export function CallTransfer({ call, onClose, onDeflect, onTransfer }: CallTransferProps) {
  return (
    <TransferCallModal
      open={call !== undefined}
      onOpenChange={open => !open && onClose()}
      onTransfer={extension => {
        // The call may have been answered while the colleague was looked for.
        const pass = call?.state === 'incoming' ? onDeflect : onTransfer
        if (call) pass(call.id, extension)
      }}
    />
  )
}
