import { appBus } from '../appBus'
import { config } from '../config'
import { realtimeClient } from './realtimeClient'
import type { ChatEvents, ChatSignals, HistoryEvents, NotifierEvents, NotifierSignals } from './socketEvents'

const history = realtimeClient<HistoryEvents>({
  name: 'history',
  label: '[HistorySocket]',
  url: config.api.historyWsUrl,
  events: [
    'newCall',
    'newSms',
    'smsStatus',
    'transcriptCreated',
    'reactionCreated',
    'reactionDeleted',
    'conversationRead',
    'conversationUnread',
    'conversationsAllRead',
  ],
  reportsListenerErrors: true,
})

const chat = realtimeClient<ChatEvents>({
  name: 'chat',
  label: '[ChatSocket]',
  url: config.api.chatWsUrl,
  keepsConnection: true,
})

const notifier = realtimeClient<NotifierEvents>({
  name: 'notifier',
  label: '[NotifierSocket]',
  url: config.api.notifierWsUrl,
})

/** New calls and messages, their status, transcripts, reactions and read marks. */
export const historySocket = {
  connect: history.connect,
  disconnect: history.disconnect,
  isConnected: history.isConnected,
  on: history.on,
  onConnectionChange: history.onConnectionChange,
  onAuthError: history.onAuthError,
  /** Calls the page's own listeners; nothing goes to the service. */
  emit: history.deliver,
}

/** Messages, rooms and who is typing. */
export const chatSocket = {
  connect: chat.connect,
  disconnect: chat.disconnect,
  isConnected: chat.isConnected,
  on: chat.on,
  onConnectionChange: chat.onConnectionChange,
  onAuthError: chat.onAuthError,
  getSocket: chat.getSocket,
  send<E extends keyof ChatSignals>(event: E, payload: ChatSignals[E]): void {
    if (chat.isConnected()) chat.getSocket()?.emit(event as string, payload)
    else console.warn('[ChatSocket] Cannot send, socket not connected')
  },
}

const missedEvents = new Set<() => void>()
let hasNotifierBeenUp = false

notifier.onConnect(() => {
  if (hasNotifierBeenUp) for (const listener of missedEvents) listener()
  hasNotifierBeenUp = true
})

/** Presence, calls in progress, notices, notes, tasks, mail and calendar. */
export const notifierSocket = {
  connect: notifier.connect,
  disconnect: notifier.disconnect,
  isConnected: notifier.isConnected,
  on: notifier.on,
  onConnect: notifier.onConnect,
  /**
   * The connection is back, after a loss or with a new token, and what happened meanwhile never comes:
   * whoever shows something reads it again. Returns its undo.
   */
  onMissedEvents(readAgain: () => void): () => void {
    missedEvents.add(readAgain)
    return () => void missedEvents.delete(readAgain)
  },
  onAuthError: notifier.onAuthError,
  /** While the connection is being restored the event waits for it; without one it is dropped. */
  emit<E extends keyof NotifierSignals>(event: E, ...payload: NotifierSignals[E]): void {
    notifier.getSocket()?.emit(event as string, ...payload)
  },
}

// The frame that opened the connections may be gone before it hears of the sign-out.
appBus.on('auth:logout', () => {
  hasNotifierBeenUp = false
  for (const client of [history, chat, notifier]) client.disconnect()
})
