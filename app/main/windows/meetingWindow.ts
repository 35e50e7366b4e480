import { BrowserWindow } from 'electron'
import type { MeetingRequest } from '../../../bridge/messages'
import { resourceFile } from '../files/files'
import { onMessage } from '../messages'
import { pagePreferences, sendToMainPage } from './mainWindow'
import { pageAddress } from './pageAddress'

let meetingWindow: BrowserWindow | null = null
let meetEndedSent = false

export function registerMeetingMessages(): void {
  onMessage('open-meet-window', request => {
    if (meetingWindow) bringForward(meetingWindow)
    else if (isMeetingRequest(request)) createMeetWindow(request)
  })
  onMessage('close-meet-window', () => meetingWindow?.close())
  onMessage('meeting-ended', meeting => {
    meetEndedSent = true
    sendToMainPage('meeting-ended', meeting as never)
  })
}

function bringForward(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore()
  window.focus()
}

function isMeetingRequest(value: unknown): value is MeetingRequest {
  const { room, displayName, jwt, chatRoomId = '' } = (value ?? {}) as Record<string, unknown>
  return [room, displayName, jwt, chatRoomId].every(text => typeof text === 'string')
}

function createMeetWindow({ room, displayName, jwt, chatRoomId = '' }: MeetingRequest): void {
  meetEndedSent = false
  const window = new BrowserWindow({
    width: 1200,
    height: 800,
    minWidth: 800,
    minHeight: 600,
    titleBarStyle: 'hidden',
    titleBarOverlay: { color: '#191d2e', symbolColor: '#74b1be', height: 50 },
    trafficLightPosition: { x: 12, y: 17 },
    backgroundColor: '#00000000',
    roundedCorners: true,
    frame: false,
    transparent: true,
    icon: resourceFile('icon.png'),
    webPreferences: pagePreferences,
  })
  meetingWindow = window
  window.on('closed', () => {
    meetingWindow = null
    // The chat room must hear of the end even when the page had no time to tell.
    if (!meetEndedSent && chatRoomId) {
      sendToMainPage('meeting-ended', { chatRoomId, roomName: room, displayName })
    }
  })
  const query = new URLSearchParams({ room, displayName, jwt, chatRoomId })
  window.loadURL(`${pageAddress('meet-window')}?${query}`).catch(error => {
    // Its message holds the address, and the address the user's token.
    if (!window.isDestroyed()) console.error('Failed to load meeting window:', error.code)
  })
}
