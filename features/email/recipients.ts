// What is typed into "To", "Cc" and "Bcc" stays text until it is sent.

/** Commas, semicolons and line breaks end an address. */
export function parseEmailAddresses(text: string): string[] {
  return text
    .split(/[,;\n]+/)
    .map(address => address.trim())
    .filter(Boolean)
}

/** Where the last entry begins, which is still being typed. */
const lastEntry = (text: string) => Math.max(text.lastIndexOf(','), text.lastIndexOf(';')) + 1

export function unfinishedEntry(text: string): string {
  return text.slice(lastEntry(text)).trim()
}

/** Puts a chosen address in place of the entry being typed, unless it is there already. */
export function appendEmailRecipient(text: string, chosen: string): string {
  const address = chosen.trim()
  if (!address) return text
  const finished = parseEmailAddresses(text.slice(0, lastEntry(text)))
  const isThere = finished.some(other => other.toLowerCase() === address.toLowerCase())
  return (isThere ? finished : [...finished, address]).join(', ')
}
