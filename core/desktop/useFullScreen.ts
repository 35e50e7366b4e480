import { create } from 'zustand'
import { bridge } from './bridge'

/**
 * Whether the main window fills the screen; always false in a browser. The host tells it after each
 * load and at each change, often before anything that wants to know is there.
 */
export const useFullScreen = create<boolean>()(() => false)

bridge?.on('fullscreen-state-changed', isFullScreen => useFullScreen.setState(isFullScreen, true))

/** Whether macOS draws the window's buttons over the page, at its top left. */
export function useWindowButtonsInPage(): boolean {
  const isFullScreen = useFullScreen()
  return bridge?.platform === 'darwin' && !isFullScreen
}
