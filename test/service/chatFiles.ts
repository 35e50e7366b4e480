/*
 * Builds the files that chat messages carry, and the pictures of the GIFs. Drawings are put
 * together as SVG text from boxes and a few paths, with no image library. Word documents are XML
 * texts that zip packs by hand into an archive without compression. The film is the one thing read
 * from disk; the sound comes from toneFile.
 */
import { readFileSync } from 'node:fs'
import { crc32 } from 'node:zlib'
import { toneFile } from '../kit/toneFile.ts'

type Thing = 'chair' | 'table' | 'lamp' | 'shelf'

const svg = (width: number, height: number, parts: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${parts}</svg>`
const box = (x: number, y: number, width: number, height: number, color: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="5" fill="${color}"/>`

/**
 * Every drawing is meant for the 640 by 440 picture below, and its lowest part ends at y 350, for
 * example 230 + 120 for the table legs. Changing that lifts the furniture off the floor.
 */
const things: Record<Thing, (color: string) => string> = {
  chair: color =>
    box(250, 150, 26, 190, color) +
    box(250, 240, 140, 26, color) +
    box(364, 260, 22, 90, color) +
    box(262, 260, 14, 90, color),
  table: color =>
    box(170, 210, 300, 24, color) + box(190, 230, 20, 120, color) + box(430, 230, 20, 120, color),
  lamp: color =>
    `<path d="M270 130h100l36 90H234z" fill="${color}"/><circle cx="320" cy="226" r="60" fill="#ffe9a8" opacity=".5"/>` +
    box(314, 220, 12, 120, '#4b515c') +
    box(276, 338, 88, 12, '#4b515c'),
  // The books stand on the board at y 190. Every second one starts 8 lower and is 8 shorter, so
  // both 144 + 46 and 152 + 38 end at 190.
  shelf: color =>
    box(200, 110, 14, 240, color) +
    box(426, 110, 14, 240, color) +
    [120, 190, 260, 330].map(y => box(200, y, 240, 12, color)).join('') +
    [216, 238, 262, 300]
      .map((x, n) =>
        box(x, 144 + (n % 2) * 8, 18, 46 - (n % 2) * 8, ['#c9493f', '#2f6db5', '#e0a63a', '#3f8f6a'][n]!),
      )
      .join(''),
}

/** A piece of furniture in a room. */
export function picture(name: string, thing: Thing, color: string, wall: string): File {
  // Later shapes cover earlier ones: first the wall, then the floor from y 340, then the strip
  // between them, and the furniture on top of it all.
  const room = box(0, 0, 640, 350, wall) + box(0, 340, 640, 110, '#c8a27c') + box(0, 334, 640, 10, '#f4efe8')
  return new File([svg(640, 440, room + things[thing](color))], name, { type: 'image/svg+xml' })
}

export const film = (name: string): File =>
  new File([readFileSync(new URL('./van.mp4', import.meta.url))], name, { type: 'video/mp4' })

export const sound = (name: string): File => new File([toneFile(9)], name, { type: 'audio/wav' })

const WORD = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'
const xml = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'

/** A Word document with a heading and some paragraphs. */
export function wordFile(name: string, heading: string, paragraphs: readonly string[]): File {
  const text = (content: string, style = '') => `<w:p>${style}<w:r><w:t>${content}</w:t></w:r></w:p>`
  const body = [
    text(heading, '<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>'),
    ...paragraphs.map(paragraph => text(paragraph)),
  ]
  const main = 'http://schemas.openxmlformats.org'
  // The keys are paths inside the archive. A reader learns the type of each part from the first,
  // finds the main document through the second, and reads the text in the third.
  const parts = {
    '[Content_Types].xml': `${xml}<Types xmlns="${main}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${WORD}.main+xml"/></Types>`,
    '_rels/.rels': `${xml}<Relationships xmlns="${main}/package/2006/relationships"><Relationship Id="r1" Type="${main}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/document.xml': `${xml}<w:document xmlns:w="${main}/wordprocessingml/2006/main"><w:body>${body.join('')}</w:body></w:document>`,
  }
  return new File([zip(parts)], name, { type: WORD })
}

/** An archive whose files are stored as they are. */
function zip(files: Record<string, string>): Buffer<ArrayBuffer> {
  // Entries with their data go to stored, their directory records to listed. A zip ends with the
  // directory, so that can be written only when all the offsets are known.
  const stored: Buffer[] = []
  const listed: Buffer[] = []
  let offset = 0
  for (const [name, text] of Object.entries(files)) {
    // Turned into bytes first, because the headers count bytes and not characters: 'é' takes two.
    const [path, data] = [Buffer.from(name), Buffer.from(text)]
    // Version, flags, method, time, date, checksum, both sizes, length of the name, extra field
    const facts = Buffer.alloc(26)
    // Both the entry and its directory record use these 26 bytes. Fields that are not written stay
    // 0, and method 0 means stored without compression.
    facts.writeUInt16LE(20, 0)
    facts.writeUInt32LE(crc32(data), 10)
    // Compressed and plain size are the same, since the data goes in unchanged.
    facts.writeUInt32LE(data.length, 14)
    facts.writeUInt32LE(data.length, 18)
    facts.writeUInt16LE(path.length, 22)
    const place = Buffer.alloc(14)
    // The directory record points back to where its entry starts, so this must be read before
    // offset moves on.
    place.writeUInt32LE(offset, 10)
    const entry = Buffer.concat([Buffer.from('PK\x03\x04'), facts, path, data])
    listed.push(Buffer.concat([Buffer.from('PK\x01\x02\x14\x00'), facts, place, path]))
    stored.push(entry)
    // An entry takes 4 + 26 bytes plus its path and data: a path of 5 and data of 10 move the next
    // one on by 45.
    offset += entry.length
  }
  const list = Buffer.concat(listed)
  const end = Buffer.alloc(18)
  // The number of entries stands here twice, for this disk and for the whole archive. After the
  // loop, offset is the place where the directory begins.
  end.writeUInt16LE(listed.length, 4)
  end.writeUInt16LE(listed.length, 6)
  end.writeUInt32LE(list.length, 8)
  end.writeUInt32LE(offset, 12)
  return Buffer.concat([...stored, list, Buffer.from('PK\x05\x06'), end])
}

const moods = [
  ['🎉', 'Party time'],
  ['👏', 'Slow applause'],
  ['😂', 'Laughing out loud'],
  ['☕', 'Coffee first'],
  ['🚚', 'On the way'],
  ['🐱', 'Cat says hello'],
  ['🐶', 'Dog in the office'],
  ['💪', 'We can do it'],
  ['🙏', 'Thank you so much'],
  ['🌧️', 'Monday weather'],
  ['🌞', 'Friday feeling'],
  ['🍰', 'Cake in the kitchen'],
  ['📞', 'Call me'],
  ['🤯', 'Mind blown'],
  ['😴', 'Need a nap'],
] as const
const colors = ['#2858c4', '#107246', '#a8398f']

/** 45 GIFs: every mood in three colours. They move, though they are drawn with lines. */
export const gifs = colors.flatMap((color, turn) =>
  moods.map(([emoji, title], place) => ({
    id: `gif-${turn * moods.length + place + 1}`,
    title: [title, `${title} again`, `${title}, really`][turn]!,
    picture: svg(
      320,
      180,
      `<rect width="320" height="180" fill="${color}"/><text x="160" y="110" font-size="72" text-anchor="middle">${emoji}<animateTransform attributeName="transform" type="translate" values="0 0;0 -22;0 0" dur="0.8s" repeatCount="indefinite"/></text><text x="160" y="160" font-size="18" font-family="sans-serif" fill="#fff" text-anchor="middle">${title}</text>`,
    ),
  })),
)
