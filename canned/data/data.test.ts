import { expect, it } from 'vitest'
import { isOurSide, parseTranscript } from '@/features/history/transcript'
import { MOCK_MESSAGES, MOCK_PINS, MOCK_ROOMS } from './chat'
import { contactPhone } from './contacts'
import { ALL_ITEMS, MOCK_CONVERSATIONS } from './history'
import { MOCK_NOTES } from './notes'
import { MOCK_USER } from './team'

it('has the calls, texts and unread counts that the screens are shown with', () => {
  const count = (test: (item: (typeof ALL_ITEMS)[number]) => unknown) => ALL_ITEMS.filter(test).length
  expect({
    texts: count(item => item.type === 'sms'),
    calls: count(item => item.type === 'call'),
    missed: count(item => item.missed),
    transcripts: count(item => item.transcript),
    voicemails: count(item => item.recordingType === 'voicemail'),
    unread: MOCK_CONVERSATIONS.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
    unreadChat: MOCK_ROOMS.flatMap(room => room.roomUsers)
      .filter(user => user.userId === MOCK_USER.uuid)
      .reduce((sum, { unreadCount }) => sum + unreadCount, 0),
    chat: [...MOCK_MESSAGES.values()].flat().length,
  }).toEqual({
    texts: 23,
    calls: 40,
    missed: 9,
    transcripts: 23,
    voicemails: 1,
    unread: 18,
    unreadChat: 6,
    chat: 47,
  })
})

it('refers only to records that exist', () => {
  const known = new Set([
    ...ALL_ITEMS.map(item => `conversation_item:${item.id}`),
    ...MOCK_CONVERSATIONS.map(({ id }) => `conversation:${id}`),
    ...MOCK_ROOMS.map(({ id }) => `chat:${id}`),
    ...Array.from({ length: 15 }, (_, index) => `contact:${contactPhone(index + 1) && index + 1}`),
  ])
  const references = [
    ...MOCK_PINS.map(({ type, reference }) => `${type}:${reference}`),
    ...MOCK_NOTES.filter(note => !['task', 'general'].includes(note.refType)).map(
      ({ refType, refId }) => `${refType}:${refId}`,
    ),
  ]
  expect(references.filter(reference => !known.has(reference))).toEqual([])
})

it.each(['inbound', 'outbound'] as const)('lets the company greet the customer in an %s call', direction => {
  const greetings = ALL_ITEMS.filter(item => item.direction === direction)
    .flatMap(({ transcript }) => (transcript ? parseTranscript(transcript).segments : []))
    .filter(({ text }) => /Larkfield Supply, |Hello, I am calling about your/.test(text))
  expect(greetings.length).toBeGreaterThan(0)
  expect(greetings.filter(segment => !isOurSide(segment, direction))).toEqual([])
})
