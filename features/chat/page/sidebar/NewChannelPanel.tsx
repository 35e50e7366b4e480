import { Hash, Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import { FloatingPanel } from '@/ui/overlays/FloatingPanel'
import { useDismissal } from '@/ui/overlays/useDismissal'
import { type ChannelDraft, ChannelDraftForm, emptyChannel } from './ChannelDraftForm'

interface NewChannelPanelProps {
  /** Answers whether the channel was made; the members are uuids, without the user's own. */
  onCreateChannel(name: string, members: readonly string[], image?: File): Promise<boolean>
}

/** A round button, and the panel it opens: a channel with its picture and its first members. */
export function NewChannelPanel({ onCreateChannel }: NewChannelPanelProps) {
  const [draft, setDraft] = useState<ChannelDraft | null>(null)
  const [isMinimized, setMinimized] = useState(false)
  const [isCreating, setCreating] = useState(false)
  const panel = useRef<HTMLDivElement>(null)
  const button = useRef<HTMLButtonElement>(null)

  function close() {
    setDraft(null)
    setMinimized(false)
  }

  async function create({ name, members, image }: ChannelDraft) {
    if (isCreating) return
    setCreating(true)
    const isMade = await onCreateChannel(name.trim(), members, image ?? undefined)
    setCreating(false)
    if (isMade) close()
  }

  const closeUnlessCreating = () => !isCreating && close()
  useDismissal(draft !== null && !isMinimized, [panel, button], closeUnlessCreating)

  return (
    <>
      <button
        ref={button}
        type="button"
        aria-label="Create channel"
        title="Create channel"
        onClick={() => {
          setDraft(draft ?? emptyChannel)
          setMinimized(false)
        }}
        className="absolute right-4 bottom-4 z-10 inline-flex size-11 items-center justify-center rounded-full bg-primary text-primary-foreground shadow-pop outline-none forced-colors:outline hover:bg-primary/90 focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        <Plus className="size-5" />
      </button>
      <FloatingPanel
        ref={panel}
        open={draft !== null}
        title="New Channel"
        icon={Hash}
        onClose={closeUnlessCreating}
        minimized={isMinimized}
        onMinimizedChange={setMinimized}
        defaultSize={{ width: 440, height: 540 }}
        minSize={{ width: 360, height: 380 }}
      >
        {draft && (
          <ChannelDraftForm
            draft={draft}
            isCreating={isCreating}
            onChange={changes => setDraft(latest => latest && { ...latest, ...changes })}
            onCreate={() => void create(draft)}
          />
        )}
      </FloatingPanel>
    </>
  )
}
