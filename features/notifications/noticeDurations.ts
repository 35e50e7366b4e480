import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import type { DesktopNotice } from '@/core/desktop/desktopNotices'
import { persistOptions } from '@/core/persistedStore'

export type NoticeType = DesktopNotice['type']

/** Whole seconds; null keeps the card until the user dismisses it. */
type Durations = Record<NoticeType, number | null>

export const NOTIFICATION_DURATION_OPTIONS: readonly { value: number | null; label: string }[] = [
  { value: 5, label: '5 seconds' },
  { value: 10, label: '10 seconds' },
  { value: 15, label: '15 seconds' },
  { value: 30, label: '30 seconds' },
  { value: 60, label: '1 minute' },
  { value: null, label: 'Until dismissed' },
]

const usual: Durations = { sms: 10, chat: 10, email: 10, task: 10, calendar: 10 }

interface DurationState {
  durations: Durations
  setDuration(type: NoticeType, seconds: number | null): void
}

type Kept = Pick<DurationState, 'durations'>

const DURATIONS_KEY = 'marnu-notification-durations'

/** How long a card of each kind stays on the screen. Chosen in the settings, obeyed by the popup. */
export const useNotificationDurationStore = create<DurationState>()(
  persist(
    set => ({
      durations: usual,
      setDuration: (type, seconds) => set(s => ({ durations: { ...s.durations, [type]: seconds } })),
    }),
    persistOptions<DurationState, Kept>({
      name: DURATIONS_KEY,
      partialize: ({ durations }) => ({ durations }),
      merge: (kept, current) => ({
        ...current,
        durations: { ...current.durations, ...(kept as Partial<Kept> | undefined)?.durations },
      }),
    }),
  ),
)

/** Takes over what another window of the program chooses. */
export function followDurations(): () => void {
  const reread = ({ key }: StorageEvent) => {
    if (key === DURATIONS_KEY) void useNotificationDurationStore.persist.rehydrate()
  }
  window.addEventListener('storage', reread)
  return () => window.removeEventListener('storage', reread)
}
