/*
 * Keeps boards with their columns in memory and serves the routes that read and change them. A
 * request first has to pass the permission check in Grants, then the board or column is looked up
 * among those the user can see, and only then is it changed. Events go out through afterwards
 * callbacks, addressed to the audience of the board, which is its creator and its members.
 * Deleting also depends on holdsTasks, which says no until it is replaced.
 */
import type { TaskStatus, Workspace } from '../../../features/tasks/taskRecords.ts'
import type { Directory, Member } from '../directory.ts'
import { Files } from '../files.ts'
import { moveTo, paged, renumber } from '../lists.ts'
import type { Realtime } from '../realtime.ts'
import { type Exchange, invalid, notFound, Refusal, type WebServer } from '../webServer.ts'
import type { Grants } from './grants.ts'

/** Records of the service can be changed in place. */
export type Kept<T> = { -readonly [Field in keyof T]: T[Field] extends readonly (infer E)[] ? E[] : T[Field] }
/**
 * Kept loosens one level only, so the columns inside a board need a writable type of their own
 * before their name, color and position can be set.
 */
type Column = Kept<TaskStatus>
export type Board = Omit<Kept<Workspace>, 'statuses'> & { statuses: Column[] }

const firstColumns = [
  ['To do', '#6B7280'],
  ['In progress', '#2563EB'],
  ['Waiting', '#CA8A04'],
  ['Done', '#16A34A'],
] as const

/** Boards and their columns, each for its members. */
export class Boards {
  readonly boards: Board[] = []
  /** Whether there are tasks on a board, or in one of its columns. */
  holdsTasks: (boardId: string, statusId?: string) => boolean = () => false
  readonly #directory: Directory
  readonly #notifier: Realtime
  readonly #grants: Grants
  #lastId = 0

  constructor(directory: Directory, notifier: Realtime, grants: Grants) {
    this.#directory = directory
    this.#notifier = notifier
    this.#grants = grants
  }

  /**
   * Neither checks a permission nor sends an event; the POST route does both around it. Without
   * the last argument everyone in the directory becomes a member, while that route passes the
   * creator alone.
   */
  add(name: string, creator: Member, icon: string | null = null, members = this.#directory.members): Board {
    const id = `board-${++this.#lastId}`
    const board: Board = {
      id,
      name,
      icon,
      position: this.boards.length + 1,
      creatorUuid: creator.uuid,
      members: members.map(({ uuid }) => uuid),
      statuses: firstColumns.map(([name, color], index) => ({
        id: `${id}-column-${index + 1}`,
        workspaceId: id,
        name,
        color,
        position: index + 1,
      })),
    }
    this.boards.push(board)
    return board
  }

  /** Those who hear of what happens on a board. */
  audienceOf(boardId: string): string[] {
    const board = this.boards.find(({ id }) => id === boardId)
    // The creator counts even when missing from the members, so taking them off the list does not
    // hide the board from them. A board that is gone has an empty audience.
    return board ? [...new Set([board.creatorUuid, ...board.members])] : []
  }

  isVisible(boardId: string, user: Member): boolean {
    return this.audienceOf(boardId).includes(user.uuid)
  }

  find(id: string | undefined, user: Member): Board {
    const board = this.boards.find(board => board.id === id)
    // A board that does not exist and one the user may not see give the same answer.
    if (!board || !this.isVisible(board.id, user)) throw notFound()
    return board
  }

  column(boardId: string, statusId: string | undefined): Column {
    const status = this.boards.find(({ id }) => id === boardId)?.statuses.find(({ id }) => id === statusId)
    if (!status) throw invalid('statusId', 'This column is not on the board.')
    return status
  }

  serve(web: WebServer): void {
    this.#serveBoards(web)
    this.#serveMembers(web)
    this.#serveColumns(web)
  }

  #serveBoards(web: WebServer): void {
    const icons = new Files(web, '/media/icons', { isOpen: true })
    web.on('GET /api/workspaces', exchange => {
      this.#grants.require(exchange.user, 'workspace.read')
      const seen = this.boards.filter(({ id }) => this.isVisible(id, exchange.user))
      return paged(
        exchange,
        seen.sort((a, b) => a.position - b.position),
      )
    })
    web.on('POST /api/workspaces', ({ user, body: { name, icon }, afterwards }) => {
      this.#grants.require(user, 'workspace.create')
      // The name is checked while the arguments are evaluated, so a blank one is refused before a
      // board exists or a number is used up.
      const board = this.add(named(name), user, icon, [user])
      afterwards(() => this.#tell('workspace.created', board))
      return board
    })
    web.on('PATCH /api/workspaces/:id', exchange => {
      const board = this.#own(exchange, 'workspace.update')
      const { name, icon } = exchange.body
      if (name !== undefined) board.name = named(name)
      if (icon !== undefined) board.icon = icon
      exchange.afterwards(() => this.#tell('workspace.updated', board))
      return board
    })
    web.on('POST /api/workspaces/:id/icon', exchange => {
      const board = this.#own(exchange, 'workspace.update')
      const picture = icons.keep(exchange.form.get('file'))
      // The icon is set after this check, so a file of another type leaves the old one in place.
      if (!picture.type.startsWith('image/')) throw invalid('file', 'This file is not a valid image.')
      board.icon = `image:${picture.url}`
      exchange.afterwards(() => this.#tell('workspace.updated', board))
      return board
    })
    web.on('DELETE /api/workspaces/:id', exchange => {
      const board = this.#own(exchange, 'workspace.delete')
      if (this.holdsTasks(board.id)) throw new Refusal(409, 'This board still has tasks.')
      // Taken before the splice, because audienceOf finds nobody once the board has left the list
      // and the event would reach no one.
      const audience = this.audienceOf(board.id)
      this.boards.splice(this.boards.indexOf(board), 1)
      exchange.afterwards(() => this.#tell('workspace.deleted', board, audience))
    })
  }

  #serveMembers(web: WebServer): void {
    web.on('POST /api/workspaces/:id/members', exchange => {
      const board = this.#own(exchange, 'workspace.update')
      const { userUuid } = exchange.body
      if (!this.#directory.members.some(({ uuid }) => uuid === userUuid)) {
        throw invalid('userUuid', 'There is no such user.')
      }
      board.members = [...new Set([...board.members, userUuid])]
      // The audience is worked out when the callback runs, so the new member hears of it too.
      exchange.afterwards(() => this.#tell('workspace.member_added', board))
      return board
    })
    web.on('DELETE /api/workspaces/:id/members/:user', exchange => {
      const board = this.#own(exchange, 'workspace.update')
      // Taken before the filter, so that the removed member is told as well.
      const audience = this.audienceOf(board.id)
      board.members = board.members.filter(uuid => uuid !== exchange.params.user)
      exchange.afterwards(() => this.#tell('workspace.member_removed', board, audience))
    })
  }

  #serveColumns(web: WebServer): void {
    web.on('POST /api/workspaces/:id/statuses', exchange => {
      const board = this.#own(exchange, 'status.create')
      const { name, color = null } = exchange.body
      const status: Column = {
        id: `${board.id}-column-${++this.#lastId}x`,
        workspaceId: board.id,
        name: named(name),
        color,
        position: board.statuses.length + 1,
      }
      board.statuses.push(status)
      exchange.afterwards(() => this.#tellOfColumn('status.created', status))
      return status
    })
    web.on('PATCH /api/statuses/:id', exchange => {
      const { board, status } = this.#ownColumn(exchange, 'status.update')
      const { name, color, position } = exchange.body
      if (name !== undefined) status.name = named(name)
      if (color !== undefined) status.color = color
      if (position !== undefined) moveTo(board.statuses, status, position)
      // A move can shift the neighbours too, so all columns of the board are announced; a new name
      // or color concerns this one alone.
      const changed = position === undefined ? [status] : board.statuses
      exchange.afterwards(() => {
        for (const each of changed) this.#tellOfColumn('status.updated', each)
      })
      return status
    })
    web.on('DELETE /api/statuses/:id', exchange => {
      const { board, status } = this.#ownColumn(exchange, 'status.delete')
      if (this.holdsTasks(board.id, status.id)) throw new Refusal(409, 'This column still has tasks.')
      board.statuses.splice(board.statuses.indexOf(status), 1)
      renumber(board.statuses)
      exchange.afterwards(() => this.#tellOfColumn('status.deleted', status))
    })
  }

  #own({ params, user }: Exchange, permission: string): Board {
    // Comes before the lookup, so a user without the permission is refused whether or not the
    // board exists.
    this.#grants.require(user, permission)
    return this.find(params.id, user)
  }

  #ownColumn({ params, user }: Exchange, permission: string) {
    this.#grants.require(user, permission)
    // The route carries no board id, so the boards are searched for the column. The board is
    // returned along with it because moving and deleting work on its statuses array. A column on a
    // board hidden from the user counts as not found.
    for (const board of this.boards) {
      const status = board.statuses.find(({ id }) => id === params.id)
      if (status && this.isVisible(board.id, user)) return { board, status }
    }
    throw notFound()
  }

  #tell(eventType: string, board: Board, audience = this.audienceOf(board.id)): void {
    this.#notifier.send(eventType, { ...board, eventType }, audience)
  }

  #tellOfColumn(eventType: string, status: Column): void {
    // The audience comes from the board named in the column, so that board must still be in the
    // list when this runs.
    this.#notifier.send(eventType, { ...status, eventType }, this.audienceOf(status.workspaceId))
  }
}

function named(name: unknown): string {
  // Refuses a missing name, a value that is not text, and mere spaces. What passes is stored
  // trimmed.
  if (typeof name !== 'string' || !name.trim()) throw invalid('name', 'This value should not be blank.')
  return name.trim()
}
