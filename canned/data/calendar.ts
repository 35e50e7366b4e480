import type { CalendarEvent, CalendarSource } from '@/features/calendar/calendarRecords'

const calendar = (
  id: string,
  name: string,
  color: string,
  tint: string,
  border: string,
  defaultVisible = true,
): CalendarSource => ({ id, name, color, tint, border, defaultVisible, source: 'local', accountEmail: null })

export const MOCK_CALENDARS: readonly CalendarSource[] = [
  calendar('personal', 'Personal', '#3B82F6', '#E8EEFE', '#D2DEFB'),
  calendar('work', 'Work', '#08DEAA', '#DBF8EE', '#BEEFDD'),
  calendar('marnu-calls', 'Marnu calls', '#F59E0B', '#FCEEDB', '#F8DEB5'),
  calendar('holidays', 'Holidays', '#A855F7', '#F1E6FE', '#E4D2FB', false),
]

/** From "11 10:00-10:30" to two moments in May 2026, local time. */
function at(text: string) {
  const [day = 0, ...times] = text.split(/\D+/).map(Number)
  const [fromHour, fromMinute, toHour, toMinute] = times
  return {
    start: new Date(2026, 4, day, fromHour, fromMinute),
    end: new Date(2026, 4, day, toHour, toMinute),
  }
}

const people = (...initials: string[]) => initials.map(initials => ({ initials }))

type Seed = Omit<CalendarEvent, 'id' | 'status' | 'start' | 'end' | 'allDay' | 'attendees'> & {
  when: string
  status?: CalendarEvent['status']
}

const seeds: Seed[] = [
  {
    title: 'Renewal call with Maya Ortiz',
    calendarId: 'marnu-calls',
    kind: 'meeting',
    when: '11 10:00-10:30',
    description: 'Go through the two-showroom quote and agree on the start date.',
    provider: 'Phone',
    contact: { uuid: 'contact-1', name: 'Maya Ortiz', phone: '+1 (510) 555-0112', initials: 'MO' },
    activity: [{ kind: 'sms', label: 'Asked for the renewal quote', meta: 'Friday, 4:12 PM' }],
  },
  {
    title: 'Weekly team meeting',
    calendarId: 'work',
    kind: 'meeting',
    when: '11 11:00-12:00',
    description: 'Open quotes, deliveries of the week, who is away.',
    provider: 'Zoom',
    participants: people('MB', 'PA', 'TL'),
    extraParticipants: 5,
  },
  {
    title: 'Lunch with Jana',
    calendarId: 'personal',
    kind: 'event',
    when: '12 13:00-14:00',
    location: 'The Copper Pot, Pier 9',
  },
  {
    title: 'Floor plan for Tidewater Clinics',
    calendarId: 'marnu-calls',
    kind: 'meeting',
    when: '12 15:00-16:00',
    description: 'Owen has the measurements of the second clinic.',
    provider: 'Phone',
    contact: { uuid: 'contact-2', name: 'Owen Pritchard', phone: '+1 (619) 555-0123', initials: 'OP' },
    activity: [
      { kind: 'call', label: 'Outgoing call', meta: 'Monday, 9:40 AM · 0:49' },
      { kind: 'sms', label: 'Floor plan announced', meta: 'Monday, 10:05 AM' },
    ],
    participants: people('MB', 'HW'),
  },
  {
    title: 'One on one with Priya',
    calendarId: 'work',
    kind: 'meeting',
    when: '13 09:30-10:00',
    participants: people('PA'),
  },
  {
    title: 'Supplier review',
    calendarId: 'work',
    kind: 'meeting',
    status: 'conflicted',
    when: '13 14:00-15:30',
    description: 'Prices and delivery times of the last quarter, supplier by supplier.',
    provider: 'Meet',
    participants: people('LC', 'TL', 'GO', 'MB'),
    extraParticipants: 3,
  },
  {
    title: 'Call back Amara Diallo',
    calendarId: 'marnu-calls',
    kind: 'meeting',
    when: '14 16:30-17:00',
    description: '24 lobby chairs in green, needed before the opening on the 20th.',
    provider: 'Phone',
    contact: { uuid: 'contact-7', name: 'Amara Diallo', phone: '+1 (512) 555-0178', initials: 'AD' },
    activity: [{ kind: 'call', label: 'Incoming call', meta: 'Wednesday, 2:20 PM · 0:46' }],
  },
  {
    title: 'Morning swim',
    calendarId: 'personal',
    kind: 'event',
    when: '15 08:30-09:30',
    location: 'Harbour baths',
  },
  {
    title: 'Follow-up with Jonah Petrov',
    calendarId: 'marnu-calls',
    kind: 'meeting',
    when: '15 11:00-11:30',
    provider: 'Phone',
    contact: { uuid: 'contact-8', name: 'Jonah Petrov', phone: '+1 (312) 555-0189', initials: 'JP' },
  },
  {
    title: 'Showroom planning',
    calendarId: 'work',
    kind: 'meeting',
    status: 'conflicted',
    when: '15 13:00-14:00',
    description: 'Window for the summer and where the new lamps go.',
    provider: 'Zoom',
    participants: people('GO', 'LC', 'HW'),
    extraParticipants: 2,
  },
  {
    title: 'Dinner at the Lindqvists',
    calendarId: 'personal',
    kind: 'event',
    when: '15 18:00-19:00',
    location: '12 Fern Terrace',
  },
  {
    title: 'Demo of the order page',
    calendarId: 'work',
    kind: 'meeting',
    status: 'cancelled',
    when: '13 11:00-12:00',
    provider: 'Meet',
    participants: people('HW', 'LC', 'PA'),
  },
]

export const MOCK_EVENTS: readonly CalendarEvent[] = seeds.map(({ when, ...seed }, index) => ({
  status: 'scheduled',
  ...seed,
  ...at(when),
  id: `evt-${index + 1}`,
  allDay: false,
  attendees: [],
}))
