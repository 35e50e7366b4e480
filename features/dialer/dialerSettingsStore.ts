import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { persistOptions } from '@/core/persistedStore'
import { DEFAULT_DISPOSITIONS, type DialerDisposition, MOCK_CALLER_IDS, MOCK_VOICEMAILS } from './dialerData'

export const DIALER_SETTINGS_DEFAULTS = {
  defaultLines: 5,
  /** Answering machine detection. */
  amd: true,
  voicemailDrop: true,
  defaultRecordingId: MOCK_VOICEMAILS[0]!.id,
  defaultCallerId: MOCK_CALLER_IDS[0] as string,
  localPresence: false,
  maxAttempts: 3,
  retryDelay: '24h',
  /** In per cent. */
  abandonCap: 3,
  wrapUpSeconds: 15,
  autoDialNext: true,
  respectLocalTime: true,
  windowStart: 9,
  windowEnd: 18,
  weekendCalling: false,
  syncDncWithBlacklist: true,
  recordCalls: true,
  dispositions: DEFAULT_DISPOSITIONS,
  recordings: MOCK_VOICEMAILS,
}

export type DialerSettings = typeof DIALER_SETTINGS_DEFAULTS

interface DialerSettingsState extends DialerSettings {
  update<Key extends keyof DialerSettings>(key: Key, value: DialerSettings[Key]): void
  toggleDisposition(id: string, enabled: boolean): void
  addDisposition(label: string, tone: DialerDisposition['tone']): void
  /** Built-in ones stay: the status of a contact follows them. */
  removeDisposition(id: string): void
  addRecording(name: string): void
  removeRecording(id: string): void
  reset(): void
}

/** "Send pricing" as "send-pricing"; empty for a text without letters and digits. */
const dispositionSlug = (text: string) =>
  text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')

/** The first id of a row that nothing has: `idAt(count + 1)`, or with the next number that is free. */
function freeId(items: readonly { id: string }[], idAt: (number: number) => string): string {
  let number = items.length + 1
  while (items.some(({ id }) => id === idAt(number))) number++
  return idAt(number)
}

/** What a dialing session starts with, and what the agent can say of a call. */
export const useDialerSettingsStore = create<DialerSettingsState>()(
  persist(
    (set, get) => ({
      ...DIALER_SETTINGS_DEFAULTS,

      update: (key, value) => set({ [key]: value }),

      toggleDisposition: (id, enabled) =>
        set(s => ({ dispositions: s.dispositions.map(one => (one.id === id ? { ...one, enabled } : one)) })),

      addDisposition(text, tone) {
        const label = text.trim()
        if (!label) return
        const { dispositions } = get()
        const slug = dispositionSlug(label)
        const isFree = slug !== '' && !dispositions.some(({ id }) => id === slug)
        const id = isFree ? slug : freeId(dispositions, number => `${slug || 'custom'}-${number}`)
        const shortcut = [...'123456789'].find(key => !dispositions.some(one => one.shortcut === key)) ?? ''
        const added = { id, label, tone, shortcut, enabled: true, builtIn: false }
        set({ dispositions: [...dispositions, added] })
      },

      removeDisposition: id =>
        set(s => ({ dispositions: s.dispositions.filter(one => one.id !== id || one.builtIn) })),

      addRecording(text) {
        const name = text.trim()
        if (!name) return
        const { recordings } = get()
        const slug = dispositionSlug(name)
        const id = freeId(recordings, number => `vm-${slug || recordings.length + 1}-${number}`)
        const duration = `0:${12 + ((7 * name.length) % 20)}`
        set({ recordings: [...recordings, { id, name, duration }] })
      },

      removeRecording: id =>
        set(s => {
          const recordings = s.recordings.filter(one => one.id !== id)
          const isDefault = s.defaultRecordingId === id
          return { recordings, ...(isDefault && { defaultRecordingId: recordings[0]?.id ?? '' }) }
        }),

      reset: () => set(DIALER_SETTINGS_DEFAULTS),
    }),
    persistOptions({ name: 'marnu-dialer-settings', version: 1 }),
  ),
)
