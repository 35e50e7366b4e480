import { create } from 'zustand'
import { appBus } from '@/core/appBus'
import { formatPhoneNumber } from '@/core/text/phoneText'

/** What a screen already knows of the event that it asks for. */
export interface NewEventPrefill {
  title?: string
  description?: string
  contact?: { id: number; name: string; phone: string; avatar?: string }
}

interface NewEventState {
  isOpen: boolean
  prefill: NewEventPrefill | null
  open(prefill?: NewEventPrefill | null): void
  close(): void
}

/** The new-event dialog stands once in the whole program; this opens it without loading it. */
export const useNewEventStore = create<NewEventState>()(set => ({
  isOpen: false,
  prefill: null,
  open: (prefill = null) => set({ isOpen: true, prefill }),
  close: () => set({ isOpen: false }),
}))

// The next user must not find what this one had open.
appBus.on('auth:logout', () => useNewEventStore.setState({ isOpen: false, prefill: null }))

interface EventSubject {
  displayName: string
  peerNumber: string
  contact: { id: number; name: string; avatar?: string | null } | null
  note?: string
}

/** Opens a new event about a call, a text or a conversation. */
export function addToCalendarFrom({ displayName, peerNumber, contact, note }: EventSubject): void {
  const phone = formatPhoneNumber(peerNumber)
  const lines = [note?.trim(), !contact && `Phone: ${phone}`]
  useNewEventStore.getState().open({
    title: displayName,
    description: lines.filter(Boolean).join('\n'),
    ...(contact && {
      contact: {
        id: contact.id,
        name: contact.name || displayName,
        phone,
        ...(contact.avatar && { avatar: contact.avatar }),
      },
    }),
  })
}
