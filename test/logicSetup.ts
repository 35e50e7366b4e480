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
