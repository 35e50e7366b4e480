import { PhoneCall, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { cn } from '@/core/cn'
import { deployment } from '@/core/config'
import { useWindowButtonsInPage } from '@/core/desktop/useFullScreen'
import { useAuthStore } from '@/core/session/session'
import { IconButton } from '@/ui/controls/IconButton'
import { Dialog, DialogClose, DialogContent, DialogDescription, DialogTitle } from '@/ui/overlays/Dialog'

const editor = URL.parse(deployment.callFlowEditorUrl)

export const isCallFlowEditorSet = editor !== null

interface CallFlowEditorProps {
  number: string
  onClose(): void
}

/** The service's own page for what happens to calls of a number, over the whole window. */
export function CallFlowEditor({ number, onClose }: CallFlowEditorProps) {
  const hasWindowButtons = useWindowButtonsInPage()
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        showCloseButton={false}
        className="flex h-dvh w-dvw max-w-none flex-col gap-0 overflow-hidden rounded-none bg-background p-0"
      >
        <header
          className={cn(
            'flex h-12 shrink-0 items-center gap-2.5 border-b border-border px-4',
            hasWindowButtons && 'pl-20',
          )}
        >
          <PhoneCall className="size-4 text-muted-foreground" />
          <div className="min-w-0 flex-1">
            <DialogTitle className="truncate text-ui leading-4">Configure Call Flow</DialogTitle>
            <DialogDescription className="truncate text-2xs tabular-nums">{number}</DialogDescription>
          </div>
          <DialogClose asChild>
            <IconButton label="Close">
              <X />
            </IconButton>
          </DialogClose>
        </header>
        <EditorFrame number={number} />
      </DialogContent>
    </Dialog>
  )
}

function EditorFrame({ number }: { number: string }) {
  const token = useAuthStore(s => (s.isLoggedIn ? s.accessToken : null))
  const frame = useRef<HTMLIFrameElement>(null)
  const [loads, setLoads] = useState(0)

  // In a message and not in the address, which ends up in logs and histories. The editor may have led
  // the frame elsewhere: the browser hands the message to the editor's own pages alone.
  useEffect(() => {
    if (!editor || !token || loads === 0) return
    frame.current?.contentWindow?.postMessage({ type: 'access-token', token }, editor.origin)
  }, [token, loads])

  if (!editor || !token) return null
  const address = new URL(editor)
  address.searchParams.set('number', number)
  return (
    <iframe
      ref={frame}
      title="Configure Call Flow"
      src={address.href}
      allow="clipboard-read; clipboard-write"
      onLoad={() => setLoads(loads => loads + 1)}
      className="min-h-0 flex-1 border-0"
    />
  )
}
