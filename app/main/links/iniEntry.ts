/** Sets one entry of an INI text and leaves every other line as it is. */
export function setIniEntry(content: string, section: string, key: string, value: string): string {
  const header = `[${section}]`
  const entry = `${key}=${value}`
  const lines = content.split('\n')
  const start = lines.findIndex(line => line.trim() === header)
  if (start < 0) {
    const gap = content && !content.endsWith('\n') ? '\n' : ''
    return `${content}${gap}${header}\n${entry}\n`
  }

  const next = lines.findIndex((line, index) => index > start && line.trim().startsWith('['))
  const end = next < 0 ? lines.length : next
  const known = lines.findIndex(
    (line, index) => index > start && index < end && line.includes('=') && line.split('=')[0]!.trim() === key,
  )
  if (known < 0) lines.splice(start + 1, 0, entry)
  else lines[known] = entry
  return lines.join('\n')
}
