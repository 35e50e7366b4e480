/*
 * Builds sample files in memory, so that a file viewer can be tried without anything on disk. The
 * picture and the sound are computed, the film and the Word document are decoded from base64, and
 * the rest is short text or comes from samplePdf. Each call of sampleFiles makes a new set. Two of
 * them merely bear the name and type of their kind: drawings.zip and broken.png hold a few
 * characters of text.
 */
import { PNG } from 'pngjs'
import { samplePdf } from '../files.ts'

const MB = 1024 * 1024

/** Two seconds of a square that moves over a blue ground, as WebM. */
const film = [
  'GkXfo59ChoEBQveBAULygQRC84EIQoKEd2VibUKHgQRChYECGFOAZwEAAAAAAAV1EU2bdLlNu4tTq4QVSalmU6yBbk27i1OrhBZUrmtTrIGTTb',
  'uLU6uEH0O2dVOsgdRNu4xTq4QcU7trU6yCBWPsrgAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAVSalmoCrX',
  'sYMPQkBEiYRE6cD+TYCGQ2hyb21lV0GGQ2hyb21lFlSua7yuuteBAXPFh+o3abgwqC6DgQFV7oEBhoVWX1ZQOOCdsIGguoFaU8CBAVWwkFWxgQ',
  'FVuYECVbqBDVW7gQEfQ7Z1AQAAAAAABIPngQCgQMShQH+BAAAAsAcAnQEqoABaAAqHCIWFiJmEiDgCA0MyjIvXBGofmeRXC8b3BBkiOW/e7YB6',
  'e3oZy+m1+zwPbxgyCNQtMfdHWOsd3LTIugD+1Jl52rY+z7cn6Jk+uwtl9ROrovHzuGOgJKjBF41JTt/cIsGE8PAixX6EHFMZKHzOZRQAdaG/pr',
  '3ugQGluFAFAJ0BKqAAWgAKhwiFhYiZhIg4AgAGKA8IdVSa7iHVUmu4h1VJruIdVSa7iHVUmu4hvAD+664AoECCod+BALcAMQUAKhHAABgAG3Wf',
  '9AAH75LILqfPfKh13nIkqrO2aoEH6QUuCMvi4SII7Mj+1Jl52rY+z7cn6PB8LUrjcpO+vNnzvTRRInfG+Ft/KSnD3MSGSP7wxsvyiwmeQHWhm6',
  'aZ7oEBpZQRAgAqEcAAGAAYWC/0AAiAgQAAAPuBAKDqoceBAYwA0QQAKhHAABgAGd539AAEZleb4kreovRZEk+Jw0KvpAz6FrETBt1g0gD+1Jl5',
  '2rY+z7cn6WIocUgJLQsQ2diV9hRgAHWhm6aZ7oEBpZQRAgAqEcAAGAAYWC/0AAiAgQAAAPuBt6DsociBAl8AsQQAKhHAABgAGqDP9AAJETsHEG',
  'iKWUF5XvfQZp8T4amylkGR4P2+cP7UmXnatj7PtyfpeVGpCRn8J2Z2JQPTafbAZ8B1oZumme6BAaWUEQIAKhHAABgAGFgv9AAIgIEAAAD7ggGM',
  'oOOhv4EDQQDxBAAqEcAAGAAZ7S/0AA6w4vIQOzI3GWLRE96BVtx0LUQ/DFVvKOL1ReD+1Jl52rY+z7cn6MthePzOAHWhm6aZ7oEBpZQRAgAqEc',
  'AAGAAYWC/0AAiAgQAAAPuCAl+g3qG6gQQMANEEACoRwAAYABkPj/QABVgg951LCPXutQSuJeYqMafuf5QWl4g9z6xY/tSZedq2Ps+3J+lMgHWh',
  'm6aZ7oEBpZQRAgAqEcAAGAAYWC/0AAiAgQAAAPuCA0Gg3aG5gQTcALEEACoRwAAYABkQx/QABbJ4Qzxa0uJo2epiOWNZC53fCRZQueOcygD+1J',
  'l52rY+z7cn6UyAdaGbppnugQGllBECACoRwAAYABhYL/QACICBAAAA+4IEDKDgob2BBZ8AsQQAKhHAABgAGeuX9AANedjsdtdSgUGR2EDpCoy/',
  'szK3ZDZuw7iYgP7UmXnatj7PtyfpeY9/cWcAdaGappjugQGlk/EBACoRwBRgAGFgv9AAIgIEAAD7ggTcoOqhxoEGkACRBQAqEcAAGAlQeEqYSO',
  '9XkY8AZnHjjx8IKRUOs5LUPqi6PX8RSoHHIB3OUhEQAP7UmNA6z2AsJGzCo3dNyii6UwB1oZumme6BAaWUEQIAKhHAABgAGFgv9AAIgIEAAAD7',
  'ggWfoOahwoEHTgBRBQAqEcAAGAAZc5f0AAoLnF45nAq3c+zeurhz3p32F1jXml/ixHN+h7ycqdD+1JjQOs9gLC+Dp9sbQaDSgHWhm6aZ7oEBpZ',
  'QRAgAqEcAAGAAYWC/0AAiAgQAAAPuCBpAcU7trjbuLs4EAt4b3gQHxgdQ=',
].join('')

/** A service plan in Word, with a heading and a link that no page should follow. */
const servicePlan = [
  'UEsDBBQAAAAIAAAAIVy6d6ScywAAAFMBAAATAAAAW0NvbnRlbnRfVHlwZXNdLnhtbJWQvVLDQAyEX+XmWiYnQ0HB2E4BtEDBC2jOsn3D/c1JCe',
  'HtkRNIQUcp7Wq/HfX7U4rmSI1DyYO9dZ3dj/37VyU2qmQe7CpSHwDYr5SQXamUVZlLSyg6tgUq+g9cCO667h58yUJZdrJl2LF/ohkPUczzSdcX',
  'SqPI1jxejBtrsFhrDB5FdTjm6Q9l90Nwenn28Boq36jBwti/av0WJjJv2OQFk8bBZ2kTTMUfkiLcZvwXr8xz8HS939JqK56YQ15SdFclYci/Pe',
  'D8tvEbUEsDBBQAAAAIAAAAIVz+xpu/lAAAAAUBAAALAAAAX3JlbHMvLnJlbHONzzsOwjAMBuCrRD5A3DIwoKRdWFgrLhClblrRPOSE1+3JwEAR',
  'A6N///osq/7hV3EjzksMGlrZQN+pgVZTapDnJWVRGyFrmEtJB8RsZ/Imy5go1M0U2ZtSR3aYjL0YR7hrmj3ypwFbU5xGDdyCOD8T/SPHaVosHa',
  'O9egrlx4GvRpUNOyoa7pFHHN+xrCxgp3DzYPcCUEsDBBQAAAAIAAAAIVzCQyO8qgAAABgBAAAcAAAAd29yZC9fcmVscy9kb2N1bWVudC54bWwu',
  'cmVsc43Puw7CMAwF0F+pMsHStAwMVR8LDAwsiB+wUrcNzUuOqcrfkwWJSgyM9rXOletutSZbkKL2rhFlXoiurW9ogNMiTjrELF242IiJOVRSRj',
  'WhhZj7gC4lgycLnEYaZQA1w4jyUBRHSd+G2JrZpW8ElSK7vwL+I/th0ApPXj0tOv5RIKckkdFuTijQiNyIBywQFenAFRgk3pX7T3j1feo9r4zk',
  'wAjZ1nLzc/sGUEsDBBQAAAAIAAAAIVwlZFXAAQEAANgBAAARAAAAd29yZC9kb2N1bWVudC54bWyNkU1uhDAMha9iZV0R6KILBMymi9lUqkQv4A',
  'EzRM2fnBTK7RsYhlaVKnVjJ/Lz956S6vRpNEzEQTlbiyLLxamp5rJ33YchGyGNbSjnWowx+lLK0I1kMGTOk02zwbHBmK58lbPj3rPrKARlr0bL',
  'xzx/kgaVFTuG/4Nxw6A6et4D3CBMGmNKGEblg1gDXly/rN1v5ZW31sZFE8zlhLoWZ8I+5SiEbCp5aLYSm5Z4Si7gNdp1GjcN35QHdxe/zQ4mFV',
  'QMgLAQ8gMoCy/I3Qhoe2jJRzIX4gxaj5yoyKs2nQYmyv42GBdPrJV9By5VXwsuxE9fYhN+Lx8rd5S8P4b8/rbmC1BLAQIUAxQAAAAIAAAAIVy6',
  'd6ScywAAAFMBAAATAAAAAAAAAAAAAACAAQAAAABbQ29udGVudF9UeXBlc10ueG1sUEsBAhQDFAAAAAgAAAAhXP7Gm7+UAAAABQEAAAsAAAAAAA',
  'AAAAAAAIAB/AAAAF9yZWxzLy5yZWxzUEsBAhQDFAAAAAgAAAAhXMJDI7yqAAAAGAEAABwAAAAAAAAAAAAAAIABuQEAAHdvcmQvX3JlbHMvZG9j',
  'dW1lbnQueG1sLnJlbHNQSwECFAMUAAAACAAAACFcJWRVwAEBAADYAQAAEQAAAAAAAAAAAAAAgAGdAgAAd29yZC9kb2N1bWVudC54bWxQSwUGAA',
  'AAAAQABAADAQAAzQMAAAAA',
].join('')

/**
 * The pieces of a long string have to be joined before they come here, since a line may break in
 * the middle of a group of four base64 characters.
 */
const bytesOf = (base64: string) => Buffer.from(base64, 'base64')

/** A lamp before a wall. */
function picture(name: string, width: number, height: number): File {
  const png = new PNG({ width, height })
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // Brightness falls from 1 at the lamp, in the middle and 35 percent down, to 0 at half a
      // picture's size away. In 640 by 480 the lamp sits at x 320, y 168 with the color 240, 230,
      // 180; at x 480 in the same row the light is 0.5 and the color 165, 170, 160.
      const light = 1 - Math.min(1, Math.hypot(x / width - 0.5, y / height - 0.35) * 2)
      // With a height of 480 the floor begins at row 385.
      const isFloor = y > height * 0.8
      const color = isFloor ? [120, 96, 72] : [90 + 150 * light, 110 + 120 * light, 140 + 40 * light]
      // Each pixel takes four bytes, red, green, blue and an opaque alpha, row after row. In a
      // width of 640 the pixel at x 2, y 1 starts at byte 2568.
      png.data.set([...color, 255], (y * width + x) * 4)
    }
  }
  return new File([new Uint8Array(PNG.sync.write(png))], name, { type: 'image/png' })
}

/** Two seconds of the note A. */
function tone(name: string): File {
  const rate = 8000
  // Two seconds at a rate of 8000 give 16000 samples of two bytes, 32000 bytes in all. The peak of
  // 8000 stays well within 16 bits, so no value wraps round.
  const samples = Int16Array.from(
    { length: 2 * rate },
    (_, at) => 8000 * Math.sin((at * 440 * 2 * Math.PI) / rate),
  )
  const header = Buffer.alloc(44)
  header.write('RIFF', 0)
  // Counts what follows the first eight bytes: 36 more bytes of header and 32000 of sound make
  // 32036.
  header.writeUInt32LE(36 + samples.byteLength, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(rate, 24)
  // Bytes for one second: 8000 samples of a single channel, two bytes each, make 16000. Another
  // number of channels or sample width has to be carried into this line and the two after it.
  header.writeUInt32LE(2 * rate, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.byteLength, 40)
  return new File([header, samples], name, { type: 'audio/wav' })
}

/** The film, followed by so much that a player skips. The same megabyte is sent again and again. */
function longFilm(name: string, megabytes: number): File {
  // One blob stands in for all the megabytes, so a long film does not need its full size in memory
  // here.
  const nothing = new Blob([new Uint8Array(MB)])
  const gap = Buffer.alloc(9)
  // The id of a Void element in EBML, the format beneath WebM. The eight bytes after it hold the
  // size, and the bit at 56 marks that width. For 104 megabytes the size is 109051904, written as
  // 01 00 00 00 06 80 00 00.
  gap.writeUInt8(0xec, 0)
  gap.writeBigUInt64BE(BigInt(megabytes * MB) | (1n << 56n), 1)
  // As many megabytes must follow as the gap announces, or the element would not end where the
  // file does.
  const parts = [bytesOf(film), gap, ...Array.from({ length: megabytes }, () => nothing)]
  return new File(parts, name, { type: 'video/webm' })
}

/** One of each kind that a viewer has to deal with. */
export const sampleFiles = (): File[] => [
  picture('reading-room.png', 640, 480),
  samplePdf('Floor plan.pdf'),
  new File([bytesOf(servicePlan)], 'service-plan.docx'),
  new File(['Chair;Table;Lamp\n12;3;8\n'], 'order-list.csv', { type: 'text/csv' }),
  tone('voice-memo.wav'),
  new File([bytesOf(film)], 'walk-through.webm', { type: 'video/webm' }),
  longFilm('whole-visit.webm', 104),
  new File(['PK'], 'drawings.zip', { type: 'application/zip' }),
  new File(['no picture at all'], 'broken.png', { type: 'image/png' }),
]
