import type { ManagedWindow, WindowListener, WindowManager, WindowState } from './windowManager'

export const headlessScreen = { x: 0, y: 0, width: 1920, height: 1080 }

/** Without a display nobody manages windows: focus and states are kept here and reported as a desktop would. */
export function memoryWindowManager(): WindowManager {
  let focused: MemoryWindow | undefined

  function focus(next: MemoryWindow | undefined) {
    if (next === focused) return
    const former = focused
    focused = next
    former?.listener.focusChanged(false)
    next?.listener.focusChanged(true)
  }

  class MemoryWindow implements ManagedWindow {
    private state: WindowState = 'normal'
    constructor(readonly listener: WindowListener) {}

    async show(how: { focus: boolean }) {
      if (how.focus) focus(this)
    }
    async hide() {
      this.forget()
    }
    async activate() {
      focus(this)
    }
    async raise() {}
    async setAbove() {}

    stateAsked(state: WindowState) {
      if (state === this.state) return
      this.state = state
      if (state === 'minimized') this.forget()
      this.listener.stateChanged(state)
    }
    forget() {
      if (focused === this) focus(undefined)
    }
  }

  return {
    isDesktop: false,
    screen: headlessScreen,
    workArea: headlessScreen,
    follow() {},
    async adopt(open, listener) {
      await open()
      return new MemoryWindow(listener)
    },
  }
}
