import { expect, it } from 'vitest'
import { parseMeetMessage } from './meetMessage'

it.each([
  [
    ' <meet room="K3QZ-482-7TB">Ann Lee started a meeting.</meet> ',
    'start',
    'Ann Lee started a meeting.',
    'K3QZ-482-7TB',
  ],
  [
    '<meet  event="end" room="a_1">Ann &amp; Bo ended the meeting</meet>',
    'end',
    'Ann & Bo ended the meeting',
    'a_1',
  ],
  ['<meet>Ann started a meeting.  K3QZ</meet>', 'start', 'Ann started a meeting.', 'K3QZ'],
])('reads %s', (message, type, text, room) => {
  expect(parseMeetMessage(message)).toEqual({ type, text, room })
})

it.each([
  '<p>Shall we meet?</p>',
  '<meet room="a" event="end">Text</meet>',
  '<meet event="pause" room="a">Text</meet>',
  '<meet room="a" >Text</meet>',
  '<meet room="a b">Text</meet>',
  '<meet room="a"></meet>',
  '<p><meet room="a">Text</meet></p>',
  null,
])('takes %s for an ordinary message', message => expect(parseMeetMessage(message)).toBeUndefined())
