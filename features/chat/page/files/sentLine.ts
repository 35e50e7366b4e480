const between = { 'en-US': ' at ', 'ro-RO': ' la ' }

/** "Dec 23, 2026 at 03:05 PM"; empty without a time. */
export function sentLine(time: string | null | undefined, language: keyof typeof between = 'en-US'): string {
  const date = new Date(time ?? '')
  if (Number.isNaN(date.getTime())) return ''
  return [
    date.toLocaleDateString(language, { day: 'numeric', month: 'short', year: 'numeric' }),
    date.toLocaleTimeString(language, { hour: '2-digit', minute: '2-digit' }),
  ].join(between[language])
}
