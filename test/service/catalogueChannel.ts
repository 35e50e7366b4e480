/*
 * Makes 70 small files of mixed kinds and deals them out over the messages of one channel.
 * Everything but the times follows from the index by remainders, so each run gives the same names,
 * kinds and groups.
 */
import { minutesAgo } from '../../canned/data/clock.ts'
import { memberUuid } from '../../canned/data/team.ts'
import { film, picture, sound } from './chatFiles.ts'
import { samplePdf } from './files.ts'
import type { SharedMessage } from './showroomChannel.ts'

const COUNT = 70
const things = ['lamp', 'table', 'chair', 'shelf'] as const
const colors = ['#7d5a3c', '#3f8f6a', '#2f6db5', '#c9493f', '#e0a63a']

/** Of each kind in turn, pictures most of all. */
function fileAt(index: number): File {
  const thing = things[index % things.length]!
  const name = `${thing} ${index + 1}`
  const photo = () => picture(`${name}.svg`, thing, colors[index % colors.length]!, '#efe3d2')
  // These are functions so that only the chosen file gets built. Index 10 gives 10 % 8 = 2, the
  // PDF, and 10 % 4 = 2, so 'chair 11.pdf'.
  const kinds = [
    photo,
    photo,
    () => samplePdf(`${name}.pdf`),
    photo,
    () => sound(`${name}.wav`),
    () => new File([`item,price\n${name},${100 + index}\n`], `${name}.csv`, { type: 'text/csv' }),
    photo,
    () => film(`${name}.mp4`),
  ]
  return kinds[index % kinds.length]!()
}

/** A channel that holds more files than a page, one to four with each message, oldest first. */
export function catalogueMessages(): SharedMessage[] {
  const files = Array.from({ length: COUNT }, (_, index) => ({ file: fileAt(index) }))
  const groups = []
  // Sizes run 1, 2, 3, 4 and start over, ten files a round, so 70 files make 28 messages. The loop
  // ends because splice empties the list.
  while (files.length > 0) groups.push(files.splice(0, 1 + (groups.length % 4)))
  return groups.map((group, index) => ({
    userId: memberUuid(1 + (index % 7)),
    message: index % 3 === 0 ? '<p>New in the catalogue:</p>' : '',
    createdAt: minutesAgo(5000 + 300 * (groups.length - index)),
    files: group,
  }))
}
