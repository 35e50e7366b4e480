import { openLink } from './openLink'

/** Saves a file under its name, the way a browser does. */
export function saveBlob(blob: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = name
  link.click()
  // The save begins in this turn; only then may the address go.
  setTimeout(() => URL.revokeObjectURL(link.href))
}

/** Saves what lies at a public address. What can't be fetched opens outside the program instead. */
export async function saveFromAddress(url: string, name: string): Promise<void> {
  try {
    const response = await fetch(url)
    if (!response.ok) throw new Error(`Answered ${response.status}`)
    saveBlob(await response.blob(), name)
  } catch {
    openLink(url)
  }
}

/** The last part of an address's path, as a name to show and to save under. */
export function fileNameOfAddress(url: string): string {
  try {
    return decodeURIComponent(new URL(url).pathname.split('/').at(-1)!) || 'attachment'
  } catch {
    return 'attachment'
  }
}
