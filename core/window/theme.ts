import { create } from 'zustand'

type ThemeChoice = 'light' | 'dark' | 'system'

// boot.js reads the same key before the first paint.
const KEY = 'marnu-theme'
const systemDark = globalThis.matchMedia?.('(prefers-color-scheme: dark)')

interface ThemeState {
  choice: ThemeChoice
  /** What the screen shows now. */
  theme: 'light' | 'dark'
  setTheme(choice: ThemeChoice): void
}

function readChoice(): ThemeChoice {
  const stored = globalThis.localStorage?.getItem(KEY)
  return stored === 'light' || stored === 'dark' ? stored : 'system'
}

function themeOf(choice: ThemeChoice): 'light' | 'dark' {
  if (choice !== 'system') return choice
  return systemDark?.matches ? 'dark' : 'light'
}

export const useThemeStore = create<ThemeState>()(set => ({
  choice: readChoice(),
  theme: themeOf(readChoice()),
  setTheme(choice) {
    localStorage.setItem(KEY, choice)
    set({ choice, theme: themeOf(choice) })
  },
}))

/** Keeps the document in step with the choice, the system and the program's other windows. */
export function followTheme(): () => void {
  const reread = () => {
    const choice = readChoice()
    useThemeStore.setState({ choice, theme: themeOf(choice) })
  }
  const draw = () =>
    document.documentElement.classList.toggle('dark', useThemeStore.getState().theme === 'dark')
  const unsubscribe = useThemeStore.subscribe(draw)
  systemDark?.addEventListener('change', reread)
  window.addEventListener('storage', reread)
  draw()
  return () => {
    unsubscribe()
    systemDark?.removeEventListener('change', reread)
    window.removeEventListener('storage', reread)
  }
}
