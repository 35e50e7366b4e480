import { app } from 'electron'
import { hears, onMessage } from './messages'
import { markQuitting } from './quitting'
import { getMainWindow, isMainPage, sendToMainPage } from './windows/mainWindow'

/** A PBX that does not answer must not hold the program back. */
const FAREWELL_TIME = 2000

let farewell: Promise<void> | undefined
let hasLeft = false
let answered = () => {}

/**
 * Ends all calls and takes the phone off the PBX. Left alone, the other side of a call would
 * listen to silence for minutes, and callers would reach nobody instead of a colleague.
 */
export function leavePhone(): Promise<void> {
  farewell ??= askPage().then(() => {
    hasLeft = true
  })
  return farewell
}

function askPage(): Promise<void> {
  return new Promise(resolve => {
    // Without a signed-in user there is no phone.
    if (!hears(getMainWindow()?.webContents, 'leave-phone')) return resolve()
    answered = resolve
    setTimeout(resolve, FAREWELL_TIME)
    sendToMainPage('leave-phone')
  })
}

/** Whoever asks for the end of the program, the phone goes first. */
export function leavePhoneBeforeQuit(): void {
  onMessage('phone-left', (_, sender) => {
    if (isMainPage(sender)) answered()
  })
  app.on('before-quit', event => {
    markQuitting()
    if (hasLeft) return
    event.preventDefault()
    void leavePhone().then(() => app.quit())
  })
}
