import { callMessages } from '../../bridge/messageNames'
import type { CallMessages } from '../../bridge/messages'
import { getActiveCalls, isCall, removeActiveCall, setActiveCalls } from './activeCalls'
import { startTrayTimer, stopTrayTimer } from './desktop/callTimer'
import { onMessage, onRequest } from './messages'
import {
  createCallWindow,
  getCallWindow,
  parkCallWindow,
  resizeCallWindow,
  syncCallWindow,
} from './windows/callWindow'
import {
  focusMainWindow,
  getMainWindow,
  isMainPage,
  isMainWindowVisible,
  sendToMainPage,
} from './windows/mainWindow'

export function registerCallMessages(): void {
  // The page checks what it is sent.
  for (const message of Object.keys(callMessages) as (keyof CallMessages)[]) {
    onMessage(message, payload => {
      sendToMainPage(message, payload as never)
      if (message === 'answer-call') syncCallWindow()
      if (message === 'reject-call' || message === 'hangup-call') removeCall(payload)
    })
  }

  onMessage('active-calls-sync', calls => {
    if (!Array.isArray(calls)) return
    setActiveCalls(calls.filter(isCall))
    if (getActiveCalls().length === 0) return endCalls()
    startTrayTimer()
    void createCallWindow()
  })

  onMessage('incoming-call', call => {
    if (!isCall(call)) return
    console.log('Incoming call:', call.id)
    if (getActiveCalls().length === 0) startTrayTimer()
    void createCallWindow(call)
  })

  onMessage('call-ended', callId => {
    console.log('Call ended:', callId)
    removeCall(callId)
  })

  onMessage('call-failed', (_, sender) => {
    if (isMainPage(sender) && !isMainWindowVisible()) focusMainWindow()
  })

  onMessage('show-call-window', () => {
    if (getActiveCalls().length > 0) void createCallWindow()
  })
  onMessage('close-call-window', () => {
    setActiveCalls([])
    parkCallWindow()
  })
  onMessage('resize-call-window', resizeCallWindow)
  onMessage('call-follow-up', (request, sender) => {
    if (sender === getCallWindow()?.webContents) followUpCall(request)
  })
  onRequest('get-call-data', getActiveCalls)
}

function removeCall(callId: unknown): void {
  removeActiveCall(callId)
  if (getActiveCalls().length === 0) endCalls()
  else syncCallWindow()
}

function endCalls(): void {
  stopTrayTimer()
  parkCallWindow()
}

/** Opens a task or an event for a call. Numbers and name come from our own record, never from the message. */
function followUpCall(request: unknown): void {
  const { callId, kind } = (request ?? {}) as Record<string, unknown>
  if (kind !== 'task' && kind !== 'event') return
  const call = getActiveCalls().find(({ id }) => id === callId)
  if (typeof call?.remoteNumber !== 'string' || !getMainWindow()) return
  const { remoteNumber, localNumber, remoteName } = call
  focusMainWindow()
  sendToMainPage('call-follow-up', {
    kind,
    remoteNumber,
    localNumber: typeof localNumber === 'string' ? localNumber : '',
    remoteName: typeof remoteName === 'string' ? remoteName : undefined,
  })
}
