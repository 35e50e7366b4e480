import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { User } from '@/core/services/records'
import { useUsersStore } from '@/features/directory/usersStore'
import type { ChatMessage } from '../../chatRecords'
import { embeddedItemOf, placeInInbox, type SharedRecord, sharedFactsOf } from '../../sharedItem'
import { bubbleLookOf } from './bubbleLook'
import { continuesRun } from './messageRuns'
import { dayLabel, separatorLabel } from './messageTimes'
import { getReplyInfo, quotedMessage } from './replyInfo'

const ann = '0000000a-0000-4000-8000-000000000001'
const at = (time: string) => new Date(`2026-12-31T${time}`).toISOString()
const message = (fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id: 'm1',
  roomId: '/api/rooms/r',
  userId: ann,
  message: '<p>Hello</p>',
  createdAt: at('10:00:00'),
  ...fields,
})
const files = (...names: string[]) => names.map(name => ({ url: name, name }))

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-12-31T15:00:00') })
  const user = { uuid: ann, firstName: 'Ann', lastName: 'Lee' } as User
  useUsersStore.setState({ usersByUuid: { [ann]: user } })
})
afterEach(() => vi.useRealTimers())

it.each([
  ['2026-12-31T00:01', 'Today', 'Today'],
  ['2026-12-30T23:59', 'Yesterday', 'Yesterday'],
  ['2026-12-28T12:00', 'Monday', 'Dec 28'],
  ['2026-12-23T12:00', 'Wed, Dec 23', 'Dec 23'],
  ['2024-12-23T12:00', 'Mon, Dec 23, 2024', 'Dec 23'],
  ['2027-01-01T12:00', 'Fri, Jan 1, 2027', 'Jan 1'],
  [null, 'Unknown', 'Unknown'],
  ['soon', 'Unknown', 'Unknown'],
])('%s reads %s between bubbles and %s between rows', (time, separator, label) => {
  expect([separatorLabel(time), dayLabel(time)]).toEqual([separator, label])
})

it.each<[string, Partial<ChatMessage>, boolean]>([
  ['4:59 minutes later', { createdAt: at('10:04:59') }, true],
  ['5 minutes later', { createdAt: at('10:05:00') }, false],
  ['somebody else', { userId: 'ben' }, false],
  ['a meeting', { message: '<meet room="a">Ann started a meeting.</meet>' }, false],
  ['a message without a time', { createdAt: undefined }, false],
])('%s goes on: %s', (_, fields, goesOn) => {
  expect(continuesRun(message(), message({ createdAt: at('10:01:00'), ...fields }))).toBe(goesOn)
})

it.each<[string, Partial<ChatMessage>, string[]]>([
  [
    'two pictures',
    { message: '', attachments: files('a.png', 'b.jpg') },
    ['hasMedia', 'isMediaOnly', 'isFramed'],
  ],
  [
    'pictures with a caption',
    { message: '', attachments: [{ ...files('a.png')[0]!, captions: 'Look' }] },
    ['hasMedia', 'isFramed'],
  ],
  ['a PDF', { message: '', attachments: files('a.pdf') }, ['hasMedia', 'isFramed']],
  ['a picture with a text', { attachments: files('a.png') }, ['hasMedia', 'hasText', 'isFramed']],
  ['a GIF', { message: '', gif: { gifUrl: 'g' } }, ['hasMedia', 'isMediaOnly', 'isGifOnly']],
  [
    'a shared call',
    { message: '', type: 'ConversationItem', extra: { ConversationItem: {} } },
    ['isCard', 'isFramed'],
  ],
  ['an empty paragraph', { message: '<p> </p>' }, []],
])('%s looks like that', (_, fields, expected) => {
  const look = Object.entries(bubbleLookOf(message(fields))).filter(([, holds]) => holds)
  expect(look.map(([name]) => name).sort()).toEqual(expected.sort())
})

const loaded = [
  message({ id: 'q1', message: `<p>Ask</p><p>@${ann}</p>` }),
  message({
    id: 'g1',
    message: '',
    gif: { title: 'A very long title of a GIF that goes on', gifUrl: 'old' },
  }),
  message({
    id: 'g2',
    message: '',
    gif: { title: 'A very long title of a GIF that goes on', gifUrl: 'new' },
  }),
  message({ id: 'p1', message: '', attachments: files('a.pdf', 'b.png') }),
]
it.each<[string, Partial<ChatMessage>, object | undefined]>([
  ['none', {}, undefined],
  ['a loaded message', { replyTo: '/api/messages/q1' }, { author: 'Ann Lee', preview: 'Ask\n@Ann Lee' }],
  [
    'loaded files',
    { replyTo: '/api/messages/p1' },
    { preview: '2 attachments', attachment: { name: 'b.png' } },
  ],
  [
    'a message that is not loaded',
    { replyTo: '/api/messages/x', replyToPreview: '<b>Old</b>', replyToUserId: ann },
    { author: 'Ann Lee', preview: 'Old' },
  ],
  [
    'files that are not loaded',
    {
      replyTo: '/api/messages/x',
      replyToPreview: 'Attachment or Media',
      replyToAttachments: files('a', 'b'),
    },
    { author: '', preview: '2 attachments' },
  ],
  [
    'a GIF known by its title',
    {
      replyTo: '/api/messages/x',
      replyToPreview: 'GIF: A very long title of a GIF that goe',
      replyToUserId: ann,
    },
    { attachment: { url: 'new', type: 'provider-gif' } },
  ],
])('quotes %s', (_, fields, expected) => {
  const reply = message({ id: 'r1', ...fields })
  const info = getReplyInfo(reply, quotedMessage(reply, loaded))
  if (expected) expect(info).toMatchObject(expected)
  else expect(info).toBeUndefined()
})

const call = { id: 7, type: 'call', conversation: '/api/conversations/5' } as const
it.each<[string, SharedRecord, string, object | null]>([
  ['an outbound call in vain', { ...call, direction: 'outbound', missed: true }, 'missed', { itemId: 7 }],
  [
    'a voicemail',
    { ...call, direction: 'inbound', recordingType: 'voicemail', missed: true },
    'voicemail',
    {},
  ],
  ['a text', { ...call, type: 'sms' }, 'sms', { conversationId: 5 }],
  [
    'a conversation',
    { id: 5, lastEvent: { type: 'call', direction: 'outbound', isMissed: false, createdAt: at('10:00:00') } },
    'outgoing',
    { conversationId: 5 },
  ],
  ['a stray record', { ...call, conversation: '/api/conversations/x' }, 'incoming', null],
])('draws %s and finds its way back', (_, record, look, place) => {
  expect(sharedFactsOf(record).look).toBe(look)
  if (place) expect(placeInInbox(record)).toMatchObject(place)
  else expect(placeInInbox(record)).toBeNull()
  expect(embeddedItemOf(record)).toMatchObject({ id: record.id, type: sharedFactsOf(record).type })
})
