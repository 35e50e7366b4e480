/*
 * Answers the routes for sending texts and pictures, playing recordings, and helping with wording,
 * voices and summary instructions. A sent text becomes a history item, and the history then
 * announces it and its delivery. Recordings and voice samples have no stored sound: both are
 * generated as WAV data on request by the same function. The three exported functions work
 * independently, each registering its own handlers.
 */
import type { Directory } from './directory.ts'
import { Files } from './files.ts'
import type { History } from './history.ts'
import { type Exchange, notFound, Refusal, type WebServer } from './webServer.ts'

/**
 * Reduces a number to bare digits so that spellings compare equal: "+1 415-555-0100" becomes
 * "14155550100". Null and undefined give an empty text, which the check for a recipient relies on.
 */
const digits = (number: unknown) => String(number ?? '').replace(/\D/g, '')

/** Sends texts through the telecom providers: they come back as events, like everybody's. */
export function serveSending(web: WebServer, directory: Directory, history: History): void {
  // Shared by sending and by the attachment route, so the URL an upload returns can be looked up
  // when the text is sent.
  const pictures = new Files(web, '/media', { isOpen: true })

  const send = ({ user, body, afterwards }: Exchange) => {
    const { text: message = '', mediaUrls = [] } = body
    const ownerNumber = digits(body.from)
    const peerNumber = digits(body.to)
    if (!directory.numbersOf(user).includes(ownerNumber)) {
      throw new Refusal(403, { error: 'This number is not yours to send from' })
    }
    if (!peerNumber) throw new Refusal(400, { error: 'The recipient is missing' })
    // A picture without words is enough, and so are words without a picture.
    if (!message && mediaUrls.length === 0) throw new Refusal(400, { error: 'The message is empty' })

    const media = mediaUrls.map((url: string) => pictures.mediaAt(url))
    const item = history.add({
      ownerNumber,
      peerNumber,
      message,
      media: media.length ? media : null,
      status: 'sent',
      originatedByUser: user.uuid,
    })
    // The item is announced before its status changes, so listeners know it by the time
    // "delivered" arrives.
    afterwards(() => {
      history.announce(item)
      history.setStatus(item.id, 'delivered')
    })
    return { messageId: item.externalId }
  }
  web.on('POST /send-sms-telnyx', send)
  web.on('POST /send-sms-sinch', send)
  web.on('POST /mms-attachment', ({ form }) => {
    const { url, name, type, size } = pictures.keep(form.get('file'))
    return { url, fileName: name, contentType: type, size }
  })
}

/** Recordings and voicemails: a hum as long as the call. */
export function serveRecordings(web: WebServer, history: History): void {
  web.onOpen('GET /media/public/:kind/:file', ({ params: { kind, file } }) => {
    const item = history.items.find(({ recordingPath }) => recordingPath === file)
    // The kind in the path must agree with the item: a voicemail is found only under "voicemail",
    // and a call recording only under another kind.
    if (!item || (item.recordingType === 'voicemail') !== (kind === 'voicemail')) throw notFound()
    return hum(item.duration ?? 0)
  })
}

const SAMPLES_PER_SECOND = 8000

function hum(seconds: number): Blob {
  // One byte a sample makes the length simple: 3 seconds take 24000 bytes, and 0 seconds leave
  // just the header.
  const sound = Buffer.alloc(seconds * SAMPLES_PER_SECOND)
  for (let i = 0; i < sound.length; i++) {
    // The tone changes every two seconds: 180 hertz in seconds 0 and 1, 240 in 2 and 3, then again
    // from the start.
    const hertz = Math.floor(i / SAMPLES_PER_SECOND) % 4 < 2 ? 180 : 240
    // Samples of 8 bits are unsigned with silence at 128, so this quiet wave runs from 116 to 140.
    sound[i] = 128 + 12 * Math.sin((2 * Math.PI * hertz * i) / SAMPLES_PER_SECOND)
  }
  const head = Buffer.alloc(44)
  head.write('RIFF')
  // The RIFF size leaves out its own first 8 bytes: 44 of header less 8 is 36, plus the sound.
  head.writeUInt32LE(36 + sound.length, 4)
  head.write('WAVEfmt ', 8)
  // PCM, one channel, one byte for each sample.
  for (const [at, value] of [
    [16, 16],
    [24, SAMPLES_PER_SECOND],
    [28, SAMPLES_PER_SECOND],
  ] as const) {
    head.writeUInt32LE(value, at)
  }
  // These fields are two bytes wide and some lie side by side, so a four-byte write at 20 would
  // run over the one at 22.
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    head.writeUInt16LE(value, at)
  head.write('data', 36)
  head.writeUInt32LE(sound.length, 40)
  return new Blob([head, sound], { type: 'audio/wav' })
}

/** What the composers and the number settings ask of the transcript service. */
export function serveTextHelp(web: WebServer): void {
  // Keyed by number and shared by the four handlers below; it lasts as long as the process.
  const instructions = new Map<string, string>()

  // Turns "hello   there" into "Hello there."; a closing period, question mark or exclamation mark
  // is kept and no second one added.
  web.on('POST /api/text-correction', ({ body: { text } }) => ({
    result:
      text.charAt(0).toUpperCase() +
      text
        .slice(1)
        .replace(/\s+/g, ' ')
        .replace(/([^.!?])$/, '$1.'),
  }))
  // The instructions here come from the request and hide the map of the same name.
  web.on('POST /api/text-rewrite', ({ body: { text, instructions } }) => ({
    result: `${text} (${instructions})`,
  }))
  web.on('GET /api/text-to-speech/voices', () => ({
    voices: [
      { voiceId: '21m00Tcm4TlvDq8ikWAM', name: 'Ada', gender: 'female', accent: 'american' },
      { voiceId: 'voice-bruno', name: 'Bruno', gender: 'male', accent: null },
      { voiceId: 'voice-cleo', name: 'Cleo', gender: null, accent: 'british' },
    ].map((voice, index) => ({ ...voice, previewUrl: `${web.url}/samples/${index + 2}` })),
  }))
  web.onOpen('GET /samples/:seconds', ({ params: { seconds } }) => hum(Number(seconds)))

  web.on('GET /api/summary-instructions/:number', ({ params: { number = '' } }) => {
    if (!instructions.has(number)) throw notFound()
    return { item: { instructions: instructions.get(number) } }
  })
  web.on('POST /api/summary-instructions', ({ body }) => {
    instructions.set(body.number, body.instructions)
    return { item: body }
  })
  web.on('PUT /api/summary-instructions/:number', ({ params: { number = '' }, body }) => {
    instructions.set(number, body.instructions)
    return { item: body }
  })
  web.on('DELETE /api/summary-instructions/:number', ({ params: { number = '' } }) => {
    // Deleting a number without instructions is no error.
    instructions.delete(number)
  })
}
