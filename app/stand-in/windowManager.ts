import type { Rectangle } from 'electron'

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

export interface Showing {
  focus: boolean
  above: boolean
  skipTaskbar: boolean
  frameless: boolean
}

/** What the desktop does with a window without being asked by the host. */
export interface WindowListener {
  focusChanged(focused: boolean): void
  stateChanged(state: WindowState): void
  boundsChanged(bounds: Rectangle): void
}

/** The part of a window that belongs to the desktop, not to Chromium. */
export interface ManagedWindow {
  show(how: Showing): Promise<void>
  hide(): Promise<void>
  activate(): Promise<void>
  raise(): Promise<void>
  setAbove(above: boolean): Promise<void>
  /** Chromium was told to take this state; a real window manager reports the outcome itself. */
  stateAsked(state: WindowState): void
  /** The window is gone. */
  forget(): void
}

export interface WindowManager {
  /** Whether a user sees the windows, and can move and close them. */
  readonly isDesktop: boolean
  readonly screen: Rectangle
  readonly workArea: Rectangle
  /** The process whose windows are ours. */
  follow(process: number): void
  /** Runs what makes Chromium open one window, and takes that window over, hidden. */
  adopt(open: () => Promise<void>, listener: WindowListener): Promise<ManagedWindow>
}
