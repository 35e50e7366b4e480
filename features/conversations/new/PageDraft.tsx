import { useState } from 'react'
import type { Conversation } from '@/features/history/historyRecords'
import { MatchedConversationPreview } from './MatchedConversationPreview'
import { NewConversationDraft } from './NewConversationDraft'
import { takeMessageAlong, useNumberLookup, useStartLine } from './useNumberLookup'

const MESSAGE_KEY = 'page'

interface PageDraftProps {
  startNumber: string
  onOpen(conversation: Conversation): void
  onSent(ownerNumber: string, peerNumber: string): void
}

/** A new message in the place of an open conversation. */
export function PageDraft({ startNumber, onOpen, onSent }: PageDraftProps) {
  const ownerNumber = useStartLine()
  const [number, setNumber] = useState('')
  const [found, setFound] = useState<Conversation | null>(null)
  useNumberLookup(ownerNumber, number, conversation => {
    if (conversation) takeMessageAlong(ownerNumber, MESSAGE_KEY, conversation)
    setFound(conversation)
  })

  if (found) return <MatchedConversationPreview conversation={found} onOpenFull={() => onOpen(found)} />
  return (
    <NewConversationDraft
      ownerNumber={ownerNumber}
      startNumber={startNumber}
      messageKey={MESSAGE_KEY}
      onNumberChange={setNumber}
      onSent={peerNumber => onSent(ownerNumber, peerNumber)}
    />
  )
}
