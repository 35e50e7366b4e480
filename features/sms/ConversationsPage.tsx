import { useCallback, useEffect, useState } from 'react'
import { useContactsStore } from '@/features/contacts/contactsStore'
import { ConversationsList } from './ConversationList'
import type { Conversation, ConversationItemType } from './historyRecords'

interface ConversationsPageProps {
  /** "sms" shows texts alone. */
  itemType?: ConversationItemType
}

export function ConversationsPage({ itemType }: ConversationsPageProps) {
  const [selected, setSelected] = useState<Conversation | null>(null)
  const open = useCallback((conversation: Conversation) => setSelected(conversation), [])

  useEffect(() => {
    void useContactsStore.getState().fetchGroupedContacts()
    void useContactsStore.getState().fetchTags()
  }, [])

  return (
    <div className="flex min-w-0 flex-1">
      <div className="flex w-96 flex-col border-r border-border max-md:w-full">
        <ConversationsList selectedId={selected?.id} onSelect={open} itemType={itemType} />
      </div>
    </div>
  )
}
