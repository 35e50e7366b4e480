/** Names that the platform still lists though the places are called otherwise now. */
const TIME_ZONE_ALIASES: Partial<Record<string, string>> = {
  'Africa/Asmera': 'Africa/Asmara',
  'America/Buenos_Aires': 'America/Argentina/Buenos_Aires',
  'America/Catamarca': 'America/Argentina/Catamarca',
  'America/Coral_Harbour': 'America/Atikokan',
  'America/Cordoba': 'America/Argentina/Cordoba',
  'America/Godthab': 'America/Nuuk',
  'America/Indianapolis': 'America/Indiana/Indianapolis',
  'America/Jujuy': 'America/Argentina/Jujuy',
  'America/Louisville': 'America/Kentucky/Louisville',
  'America/Mendoza': 'America/Argentina/Mendoza',
  'Asia/Calcutta': 'Asia/Kolkata',
  'Asia/Katmandu': 'Asia/Kathmandu',
  'Asia/Rangoon': 'Asia/Yangon',
  'Asia/Saigon': 'Asia/Ho_Chi_Minh',
  'Atlantic/Faeroe': 'Atlantic/Faroe',
  'Europe/Kiev': 'Europe/Kyiv',
  'Pacific/Enderbury': 'Pacific/Kanton',
  'Pacific/Ponape': 'Pacific/Pohnpei',
  'Pacific/Truk': 'Pacific/Chuuk',
}

interface TimeZone {
  name: string
  /** The name as people write it. */
  place: string
  /** Such as "UTC+05:30". */
  offset: string
  minutes: number
}

/** How a zone stands now; undefined for a name that the platform refuses. */
export function timeZoneOf(name: string, now = new Date()): TimeZone | undefined {
  let written: string | undefined
  try {
    const format = new Intl.DateTimeFormat('en-US', { timeZone: name, timeZoneName: 'longOffset' })
    written = format.formatToParts(now).find(({ type }) => type === 'timeZoneName')?.value
  } catch {
    return undefined
  }
  const place = name.replaceAll('_', ' ')
  const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)/.exec(written ?? '') ?? []
  if (!sign) return { name, place, offset: 'UTC+00:00', minutes: 0 }
  const distance = 60 * Number(hours) + Number(minutes)
  return {
    name,
    place,
    offset: `UTC${sign}${hours}:${minutes}`,
    minutes: sign === '-' ? -distance : distance,
  }
}

/** Every zone, the most western first. It takes the platform a moment. */
export function listTimeZones(value: string, now = new Date()): TimeZone[] {
  const known = Intl.supportedValuesOf?.('timeZone') ?? []
  const names = new Set(['UTC', ...known.map(name => TIME_ZONE_ALIASES[name] ?? name), value || 'UTC'])
  return [...names]
    .flatMap(name => timeZoneOf(name, now) ?? [])
    .toSorted((a, b) => a.minutes - b.minutes || a.name.localeCompare(b.name))
}
