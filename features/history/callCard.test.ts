import { expect, it } from 'vitest'
import { callCardOf } from './callCard'

const call = {
  direction: 'inbound' as const,
  missed: false,
  recordingType: null,
  duration: 187,
  talkSeconds: null,
}

it.each([
  [{}, 'Call ended', 'Answered · 03:07', 'done'],
  [{ missed: true, duration: 0 }, 'Missed call', 'Missed', 'missed'],
  [{ duration: 0 }, 'Call', 'Incoming call', 'ringing'],
  [{ duration: 40, talkSeconds: 6000 }, 'Call ended', 'Answered · 100:00', 'done'],
  // It rang for 40 seconds and nobody answered.
  [{ direction: 'outbound', duration: 40, talkSeconds: 0 }, 'Outbound call', 'Not answered', 'missed'],
  [{ missed: true, recordingType: 'recording', duration: 9 }, 'Call ended', 'Answered · 00:09', 'done'],
  [{ missed: true, recordingType: 'voicemail', duration: 9 }, 'Voicemail', 'Voicemail · 00:09', 'done'],
] as const)('%o reads "%s"', (fields, title, status, kind) => {
  expect(callCardOf({ ...call, ...fields })).toEqual({ title, status, kind })
})
