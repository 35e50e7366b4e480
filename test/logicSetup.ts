import { vi } from 'vitest'

// Stores keep their records here, as they do in a page.
const records = new Map<string, string>()

globalThis.localStorage ??= {
  get length() {
    return records.size
  },
  key: index => [...records.keys()][index] ?? null,
  getItem: name => records.get(name) ?? null,
  setItem: (name, text) => void records.set(name, String(text)),
  removeItem: name => void records.delete(name),
  clear: () => records.clear(),
}

// Node has no IndexedDB; a map keeps the same promises.
vi.mock('idb-keyval', () => {
  const entries = new Map<IDBValidKey, unknown>()
  return {
    createStore: () => entries,
    get: async (key: IDBValidKey) => entries.get(key),
    set: async (key: IDBValidKey, value: unknown) => void entries.set(key, value),
    del: async (key: IDBValidKey) => void entries.delete(key),
    update: async (key: IDBValidKey, change: (old: unknown) => unknown) =>
      void entries.set(key, change(entries.get(key))),
    clear: async () => entries.clear(),
    keys: async () => [...entries.keys()],
  }
})
