import { minutesAgo } from '../../canned/data/clock.ts'
import { memberUuid } from '../../canned/data/team.ts'
import { film, picture, sound, wordFile } from './chatFiles.ts'
import { samplePdf } from './files.ts'
import type { History } from './history.ts'

export interface SharedMessage {
  userId: string
  message: string
  createdAt: string
  files: { file: File; captions?: string }[]
  /** A call or a text out of the history. */
  shared?: object
}

const paragraphs = [
  'The doors open at ten. Whoever comes first gets a coffee, whoever comes last closes the windows.',
  'Lamps stay on all day; the one by the stairs has a switch of its own.',
  'A customer who wants to think about it gets a card with the number of the piece.',
]

/** A channel with files of every kind, and with calls and texts that somebody has shared, oldest first. */
export function showroomMessages(history: History): SharedMessage[] {
  const said: SharedMessage[] = []
  const say = (member: number, text: string, files: (File | [File, string])[] = [], shared?: object) =>
    said.push({
      userId: memberUuid(member),
      message: text && `<p>${text}</p>`,
      createdAt: minutesAgo(600 - said.length * 17),
      files: files.map(file => (file instanceof File ? { file } : { file: file[0], captions: file[1] })),
      ...(shared && { shared }),
    })
  const find = (isIt: (item: History['items'][number]) => boolean) => history.items.findLast(isIt)

  say(6, 'The corner by the window, before and after.', [
    picture('before.svg', 'table', '#7d5a3c', '#d7dbe0'),
    picture('after.svg', 'shelf', '#7d5a3c', '#cfe0d8'),
  ])
  say(4, '', [
    [picture('green chair.svg', 'chair', '#3f8f6a', '#efe3d2'), 'The green is a little darker in daylight'],
    picture('blue chair.svg', 'chair', '#2f6db5', '#efe3d2'),
    picture('red chair.svg', 'chair', '#c9493f', '#efe3d2'),
    picture('grey chair.svg', 'chair', '#6b727d', '#efe3d2'),
  ])
  say(1, 'Which of these goes into the window?')
  say(6, '', [
    picture('lamp one.svg', 'lamp', '#e0a63a', '#dfe6f2'),
    picture('lamp two.svg', 'lamp', '#c9493f', '#dfe6f2'),
    picture('lamp three.svg', 'lamp', '#3f8f6a', '#dfe6f2'),
    picture('lamp four.svg', 'lamp', '#2f6db5', '#dfe6f2'),
    picture('lamp five.svg', 'lamp', '#a8398f', '#dfe6f2'),
  ])
  say(4, 'Our van on its first day with the new letters:', [film('van.mp4')])
  say(5, '', [[sound('door bell.wav'), 'Is this the bell that you hear, or is it only my phone?']])
  say(6, 'Price list and opening rules for the new colleagues.', [
    samplePdf('prices-autumn.pdf'),
    wordFile('opening rules.docx', 'Opening rules', paragraphs),
  ])
  say(2, 'My notes from Monday. Something went wrong when I saved them.', [
    new File(['Not what its name says'], 'minutes.docx'),
  ])
  say(
    3,
    '',
    [],
    find(item => item.type === 'call' && item.missed === true),
  )
  say(
    3,
    '',
    [],
    find(item => item.type === 'sms' && item.direction === 'inbound'),
  )
  say(
    2,
    '',
    [],
    find(item => item.recordingType === 'voicemail'),
  )
  return said
}
