import { isAxiosError } from 'axios'
import { toast } from 'sonner'
import { refusalText } from '@/core/services/failureText'
import { remember } from '@/core/session/remember'
import type { MessagePinActions } from './chatActions'
import { chatApi } from './chatApi'
import { type PinnedMessage, toChatMessage } from './chatRecords'
import { type ChatContext, logFailure } from './chatState'

const isSamePin = (one: PinnedMessage, other: PinnedMessage) =>
  one.id === other.id || (one.message?.id === other.message?.id && one.scope === other.scope)

/** The pins of the open room. */
export function messagePinActions({ set, get }: ChatContext): MessagePinActions {
  async function refetch(): Promise<void> {
    const { selectedRoomId } = get()
    if (selectedRoomId) await get().fetchPinnedMessages(selectedRoomId)
  }

  return {
    async fetchPinnedMessages(roomId) {
      const isSameUser = remember()
      const isCurrent = () => isSameUser() && get().selectedRoomId === roomId
      set({ pinnedLoading: true })
      try {
        const { items } = await chatApi.getRoomPinnedMessages(roomId)
        const pins = items.map(pin => ({ ...pin, message: toChatMessage(pin.message) }))
        if (isCurrent()) set({ pinnedMessages: pins })
      } catch (error) {
        logFailure('loading the pinned messages', error)
      } finally {
        if (isCurrent()) set({ pinnedLoading: false })
      }
    },

    async pinMessage(id, body) {
      try {
        await chatApi.pinMessage(id, body)
        await refetch()
      } catch (error) {
        logFailure('pinning a message', error)
      }
    },

    async unpinMessage(id, params) {
      const isCurrent = remember()
      set(s => ({
        pinnedMessages: s.pinnedMessages.filter(
          pin => pin.message.id !== id || (params && pin.scope !== params.scope),
        ),
      }))
      try {
        await chatApi.unpinMessage(id, params)
      } catch (error) {
        logFailure('unpinning a message', error)
        if (isCurrent() && isAxiosError(error) && error.response?.status === 403) {
          const refusal = 'Only the user who pinned it or an admin can unpin a shared pin.'
          toast.error(refusalText(error, refusal))
        }
      }
      if (isCurrent()) await refetch()
    },

    handleMessagePinned(pin) {
      if (!pin.roomId || pin.roomId !== get().selectedRoomId) return
      set(s => ({ pinnedMessages: [...s.pinnedMessages.filter(other => !isSamePin(other, pin)), pin] }))
    },

    handleMessageUnpinned(pin) {
      if (!pin.roomId || pin.roomId !== get().selectedRoomId) return
      set(s => ({ pinnedMessages: s.pinnedMessages.filter(other => !isSamePin(other, pin)) }))
    },
  }
}
