import { useCallback } from 'react'
import { useNavigate } from 'react-router'

export function chatRoomHref(roomId: string, messageId?: string): string {
  return `/chats?${new URLSearchParams({ room: roomId, ...(messageId && { message: messageId }) })}`
}

/** Leads to a room, and there to a message when one is named. */
export function useOpenChatRoom() {
  const navigate = useNavigate()
  return useCallback(
    (roomId: string, messageId?: string) =>
      // At once: whoever has chosen a room writes on.
      void navigate(chatRoomHref(roomId, messageId), { preventScrollReset: true, flushSync: true }),
    [navigate],
  )
}
