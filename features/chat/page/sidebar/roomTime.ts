const DAY = 86_400_000

const clock = new Intl.DateTimeFormat('en-US', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })
const weekday = new Intl.DateTimeFormat('en-US', { weekday: 'short' })
const day = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric' })

/** When a room was last written in: "09:41", "Yesterday", "Mon", "Mar 5". */
export function formatRoomTime(time: string): string {
  const date = new Date(time)
  const days = Math.floor((Date.now() - date.getTime()) / DAY)
  if (Number.isNaN(days)) return ''
  if (days < 1) return clock.format(date)
  if (days === 1) return 'Yesterday'
  return (days < 7 ? weekday : day).format(date)
}
