import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { appBus } from '@/core/appBus'
import { deployment } from '@/core/config'
import { persistOptions } from '@/core/persistedStore'

interface PinLockState {
  unlocked: boolean
  /** Tells whether the entry was the PIN. */
  unlock(entry: string): boolean
  lock(): void
}

/** Whether the pages behind the PIN are open: from the right entry until the next sign-out. */
export const usePinLockStore = create<PinLockState>()(
  persist(
    set => ({
      unlocked: false,
      unlock(entry) {
        const pin = deployment.hiddenRoutePin
        // Without a PIN nothing opens, an entry of blanks neither.
        const unlocked = pin !== '' && entry.trim() === pin
        if (unlocked) set({ unlocked })
        return unlocked
      },
      lock: () => set({ unlocked: false }),
    }),
    persistOptions({ name: 'marnu-calendar-lock', partialize: ({ unlocked }) => ({ unlocked }) }),
  ),
)

appBus.on('auth:logout', () => usePinLockStore.getState().lock())
