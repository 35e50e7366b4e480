import { create } from 'zustand'
import { appBus } from '@/core/appBus'
import { messageActions } from './chatMessageActions'
import { messagePinActions } from './chatMessagePins'
import { roomActions } from './chatRoomActions'
import { roomPinActions } from './chatRoomPins'
import { openRoomOf } from './chatRooms'
import { type ChatContext, type ChatState, emptyChat } from './chatState'

export type { ChatState, RoomReadState } from './chatState'

let forget = () => {}

/** Rooms, what is read of them, and the messages of the open one. */
export const useChatStore = create<ChatState>()((setState, get) => {
  const set: ChatContext['set'] = change =>
    setState(s => {
      const changes = typeof change === 'function' ? change(s) : change
      return { ...changes, selectedRoom: openRoomOf({ ...s, ...changes }) }
    })
  const context: ChatContext = { set, get }
  const { forgetMessages, ...messages } = messageActions(context)
  const { forgetPins, ...roomPins } = roomPinActions(context)
  forget = () => {
    forgetMessages()
    forgetPins()
  }
  return { ...emptyChat, ...roomActions(context), ...messages, ...messagePinActions(context), ...roomPins }
})

appBus.on('auth:logout', () => {
  forget()
  useChatStore.setState(emptyChat)
})
