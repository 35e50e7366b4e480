import { useEffect, useState } from 'react'
import { bridge } from './bridge'

/** Whether the main window fills the screen; always false in a browser. */
export function useFullScreen(): boolean {
  const [isFullScreen, setIsFullScreen] = useState(false)
  useEffect(() => bridge?.on('fullscreen-state-changed', setIsFullScreen), [])
  return isFullScreen
}

/** Whether macOS draws the window's buttons over the page, at its top left. */
export function useWindowButtonsInPage(): boolean {
  const isFullScreen = useFullScreen()
  return bridge?.platform === 'darwin' && !isFullScreen
}
