import { minutesAgo } from './clock.ts'
import { MOCK_COMPANY } from './company.ts'
import { memberUuid } from './team.ts'

type Line = [
  refType: string,
  refId: string,
  title: string | null,
  member: number,
  minutes: number,
  attachments: number,
  body: string,
]

// Items 900101 to 900103 are the first texts of the conversation with contact 1.
const lines: Line[] = [
  [
    'contact',
    '1',
    'Two showrooms',
    1,
    12,
    2,
    'Maya runs both showrooms now. Always quote them together, she signs for both.',
  ],
  ['conversation_item', '900101', null, 2, 45, 0, 'The second showroom is the one on Grand Avenue.'],
  ['task', 'task-1', null, 3, 90, 0, 'Waiting for the measurements, everything else is ready.'],
  [
    'general',
    'g-1',
    'Summer opening hours',
    1,
    180,
    0,
    'From June to August the showroom closes at 4 pm on Fridays.\nPlease tell customers who book a visit.',
  ],
  [
    'contact',
    '2',
    null,
    4,
    1560,
    0,
    'Prefers calls before 10 am. Never book visits on clinic days (Tuesday, Thursday).',
  ],
  ['conversation_item', '900102', null, 5, 1800, 1, 'This is the quote that went out.'],
  ['contact', '3', 'Freight terms', 6, 3000, 0, 'Pick-up until 3 pm, pallets no higher than 180 cm.'],
  ['general', 'g-2', null, 7, 4320, 0, 'The test order page uses the same passwords as the real one.'],
  ['task', 'task-2', null, 2, 6000, 0, 'The customer would rather have the delivery in one go.'],
  ['conversation_item', '900103', null, 3, 8400, 0, 'Their finance team usually answers within a week.'],
]

export const MOCK_NOTES = lines.map(([refType, refId, title, member, minutes, attachments, body], note) => ({
  id: `0199-mock-note-${note}`,
  refType,
  refId,
  title,
  body,
  companyUuid: MOCK_COMPANY.uuid,
  userUuid: memberUuid(member),
  createdAt: minutesAgo(minutes),
  updatedAt: minutesAgo(note === 0 ? minutes - 5 : minutes),
  attachments: Array.from({ length: attachments }, (_, file) => ({
    url: `/api/media/mock-${note}-${file}.pdf`,
    name: file === 0 ? 'quote.pdf' : 'screenshot.png',
    type: file === 0 ? 'application/pdf' : 'image/png',
    size: 18_234,
    thumbnailUrl: null as string | null,
  })),
}))

export type MockNote = (typeof MOCK_NOTES)[number]
