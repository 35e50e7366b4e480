import { MOCK_NOTES, type MockNote } from '../../canned/data/notes.ts'
import type { Directory } from './directory.ts'
import { Files, samplePdf } from './files.ts'
import type { History } from './history.ts'
import { paged, passes } from './lists.ts'
import type { Realtime } from './realtime.ts'
import { type Exchange, invalid, notFound, Refusal, type WebServer } from './webServer.ts'

/** Notes on anything, shared in the company or with those they are for. */
export class Notes {
  readonly notes: MockNote[]
  readonly #directory: Directory
  readonly #notifier: Realtime
  /** Who sees a note that is not for the whole company, by its id. */
  readonly #readers = new Map<string, string[]>()

  constructor(directory: Directory, history: History, notifier: Realtime) {
    this.#directory = directory
    this.#notifier = notifier
    this.notes = MOCK_NOTES.map(note => ({
      ...structuredClone(note),
      refId: note.refType === 'conversation_item' ? String(history.idOf(Number(note.refId))) : note.refId,
    }))
  }

  serve(web: WebServer): void {
    const files = new Files(web, '/api/media')
    const keep = (file: unknown) => {
      const { path, name, size, type } = files.keep(file)
      return { url: path, thumbnailUrl: type.startsWith('image/') ? path : null, name, size, type }
    }
    // The files of the canned notes exist nowhere: pages with their names take their place.
    for (const note of this.notes) {
      const papers = note.attachments.filter(({ type }) => type === 'application/pdf')
      note.attachments = papers.map(({ name }) => keep(samplePdf(name)))
    }
    const newestFirst = (exchange: Exchange, wanted: (note: MockNote) => boolean) =>
      paged(
        exchange,
        this.notes
          .filter(note => wanted(note) && (this.#readers.get(note.id)?.includes(exchange.user.uuid) ?? true))
          .sort((a, b) => b.createdAt.localeCompare(a.createdAt)),
      )

    web.on('GET /api/notes', exchange => {
      const { query } = exchange
      return newestFirst(
        exchange,
        ({ refType, refId, userUuid }) =>
          passes(query, 'refType', refType) &&
          passes(query, 'refId', refId) &&
          passes(query, 'userUuid', userUuid),
      )
    })
    web.on('GET /api/notes/search', exchange => {
      const words = exchange.query.get('q')?.toLowerCase() ?? ''
      return newestFirst(
        exchange,
        ({ refType, title, body }) =>
          passes(exchange.query, 'refType', refType) &&
          `${title ?? ''} ${body}`.toLowerCase().includes(words),
      )
    })
    web.on('GET /api/references/:type/:id/notes', exchange => {
      const { type, id } = exchange.params
      return newestFirst(exchange, ({ refType, refId }) => refType === type && refId === id)
    })
    web.on('POST /api/notes', ({ user, body, afterwards }) => {
      const { refType, refId, title = null, attachments = [], recipients } = body
      if (!body.body?.trim()) throw invalid('body', 'This value should not be blank.')
      const now = new Date().toISOString()
      const note: MockNote = {
        id: crypto.randomUUID(),
        refType,
        refId: String(refId),
        title,
        body: body.body,
        companyUuid: this.#directory.company.uuid,
        userUuid: user.uuid,
        createdAt: now,
        updatedAt: now,
        attachments,
      }
      this.notes.push(note)
      if (recipients) this.#readers.set(note.id, [user.uuid, ...recipients.flatMap(this.#membersOf)])
      afterwards(() => this.#tell('note.created', note, user.uuid))
      return note
    })
    web.on('PATCH /api/notes/:id', exchange => {
      const { user, body, afterwards } = exchange
      const note = this.#own(exchange)
      Object.assign(note, body, { updatedAt: new Date().toISOString() })
      afterwards(() => this.#tell('note.updated', note, user.uuid))
      return note
    })
    web.on('DELETE /api/notes/:id', exchange => {
      const note = this.#own(exchange)
      this.notes.splice(this.notes.indexOf(note), 1)
      exchange.afterwards(() => this.#tell('note.deleted', note, exchange.user.uuid))
    })
    web.on('POST /api/media/upload', ({ form }) => keep(form.get('file')))
  }

  #membersOf = ({ userUuid, phoneNumber }: { userUuid?: string; phoneNumber?: string }) =>
    userUuid ?? this.#directory.usersOf(phoneNumber!)

  /** Authors and administrators may change a note. */
  #own({ user, params }: Exchange): MockNote {
    const note = this.notes.find(({ id }) => id === params.id)
    if (!note) throw notFound()
    if (note.userUuid !== user.uuid && !user.roles.includes('ROLE_COMPANY_ADMIN')) {
      throw new Refusal(403, 'Access Denied.')
    }
    return note
  }

  #tell(eventType: string, note: MockNote, actorUuid: string): void {
    this.#notifier.send(eventType, { ...note, eventType, actorUuid }, this.#readers.get(note.id))
  }
}
