import { powerSaveBlocker } from 'electron'
import { formatDuration } from './formatDuration'
import { setTrayTitle } from './tray'

let ticking: NodeJS.Timeout | null = null
let blocker: number | null = null

/** Counts from the first of the current calls; further calls do not restart it. */
export function startTrayTimer(): void {
  keepAwake()
  if (ticking) return
  // Not the time of day: the system may set that back during a call.
  const startedAt = performance.now()
  const show = () => setTrayTitle(` ${formatDuration(performance.now() - startedAt)}`)
  show()
  ticking = setInterval(show, 1000)
}

export function stopTrayTimer(): void {
  letSleep()
  if (ticking) clearInterval(ticking)
  ticking = null
  setTrayTitle('')
}

/** The system would slow down the page that holds the call. */
function keepAwake(): void {
  if (blocker !== null) return
  try {
    blocker = powerSaveBlocker.start('prevent-app-suspension')
  } catch (error) {
    console.error('Failed to keep the system awake:', (error as Error).message)
  }
}

function letSleep(): void {
  if (blocker === null) return
  try {
    powerSaveBlocker.stop(blocker)
  } catch (error) {
    console.error('Failed to let the system sleep again:', (error as Error).message)
  }
  blocker = null
}
