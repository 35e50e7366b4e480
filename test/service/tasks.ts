/*
 * Keeps boards and tasks in memory for a test service and answers the HTTP routes that read and
 * change them. The constructor fills in two boards and three starting tasks; serve then registers
 * the routes on a web server. A route that alters a task finds the record by id, changes it in
 * place and leaves the event for the notifier to an afterwards callback. A task names its board by
 * id but holds the column object itself. The order among siblings lives in their position numbers,
 * not in the order of the tasks array.
 */
import type { Task, TaskStatus, Workspace } from '../../features/tasks/taskRecords.ts'
import type { Directory, Member } from './directory.ts'
import { moveTo, paged, passes, renumber, values } from './lists.ts'
import type { Realtime } from './realtime.ts'
import { type Body, type Exchange, invalid, notFound, type WebServer } from './webServer.ts'

/** Records of the service can be changed in place. */
type Kept<T> = { -readonly [Field in keyof T]: T[Field] extends readonly (infer E)[] ? E[] : T[Field] }
type KeptTask = Kept<Task>
type Board = Omit<Kept<Workspace>, 'statuses'> & { statuses: TaskStatus[] }

const columns = [
  ['To do', '#6B7280'],
  ['In progress', '#2563EB'],
  ['Done', '#16A34A'],
] as const

/** Notes hang on the first two. */
const titles = ['Send the measurements', 'Join the deliveries', 'Call back about the invoice'] as const

/** Boards with columns and tasks, shared by the whole company. */
export class Tasks {
  readonly boards: Board[] = []
  readonly tasks: KeptTask[] = []
  /** What each member may do; members who are not named here may do everything. */
  readonly permissions = new Map<string, string[]>()
  readonly #directory: Directory
  readonly #notifier: Realtime
  #lastId = 0

  constructor(directory: Directory, notifier: Realtime) {
    this.#directory = directory
    this.#notifier = notifier
    const [owner] = directory.members
    this.addBoard('Customer care', owner!, 'lucide:headphones')
    this.addBoard('Warehouse', owner!)
    for (const [index, title] of titles.entries()) {
      // The index starts at 0, so the first title goes to member 1 and the second to member 2,
      // while the third, at index 2, is left to nobody.
      this.add({ title, assignees: index === 2 ? [] : [directory.member(index + 1).uuid] }, owner!)
    }
  }

  addBoard(name: string, creator: Member, icon: string | null = null): Board {
    const id = `board-${++this.#lastId}`
    const board: Board = {
      id,
      name,
      icon,
      position: this.boards.length + 1,
      creatorUuid: creator.uuid,
      members: this.#directory.members.map(({ uuid }) => uuid),
      statuses: columns.map(([name, color], index) => ({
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

  /**
   * Fills gaps instead of refusing: an unknown board id falls back to the first board, an unknown
   * column id to the first column of the chosen board. The title has to be checked by the caller,
   * as the POST route does. The position is counted before the push, so with two siblings present
   * the new task gets 3.
   */
  add(body: Body, creator: Member): KeptTask {
    const board = this.boards.find(({ id }) => id === body.workspaceId) ?? this.boards[0]!
    const parentId = body.parentId ?? null
    const now = new Date().toISOString()
    const task: KeptTask = {
      id: `task-${this.tasks.length + 1}`,
      title: body.title,
      description: body.description ?? null,
      priority: body.priority ?? 'normal',
      status: board.statuses.find(({ id }) => id === body.statusId) ?? board.statuses[0]!,
      workspaceId: board.id,
      parentId,
      position: this.#siblings(board.id, parentId).length + 1,
      subtaskCount: 0,
      assignees: body.assignees ?? [],
      creatorUuid: creator.uuid,
      dueDate: body.dueDate ?? null,
      createdAt: now,
      updatedAt: now,
      attachments: [],
      sources: (body.sources ?? []).map((source: Body) => ({ ...source, id: crypto.randomUUID() })),
    }
    this.tasks.push(task)
    return task
  }

  serve(web: WebServer): void {
    web.on('GET /api/workspaces', exchange => {
      exchange.query.set('itemsPerPage', '1000')
      return paged(exchange, this.boards)
    })
    // A member whose entry is an empty list keeps that empty list, since ?? falls back only when
    // the map holds nothing for them.
    web.on('GET /api/permissions/me', ({ user }) => this.permissions.get(user.uuid) ?? allPermissions)
    web.on('GET /api/tasks/assigned-count', ({ user }) => ({
      count: this.tasks.filter(({ assignees }) => assignees.includes(user.uuid)).length,
    }))
    web.on('GET /api/tasks/search', exchange => {
      const words = exchange.query.get('search')?.toLowerCase() ?? ''
      return paged(
        exchange,
        this.tasks.filter(
          ({ title, assignees }) =>
            title.toLowerCase().includes(words) && passes(exchange.query, 'assignees', ...assignees),
        ),
      )
    })
    web.on('GET /api/tasks', exchange => {
      const { query } = exchange
      // Null when the query names no parent, which equals the parentId of top-level tasks.
      // Subtasks are therefore listed only when their parent is asked for.
      const parent = query.get('parent')
      const found = this.tasks.filter(
        task =>
          task.parentId === parent &&
          passes(query, 'workspace', task.workspaceId) &&
          passes(query, 'status', task.status.id) &&
          passes(query, 'priority', task.priority) &&
          passes(query, 'assignees.userUuid', ...task.assignees),
      )
      // The filter above made a new array, so sorting it leaves the order of this.tasks alone.
      return paged(
        exchange,
        found.sort((a, b) => a.position - b.position),
      )
    })
    web.on('POST /api/tasks', ({ user, body, afterwards }) => {
      if (!body.title?.trim()) throw invalid('title', 'This value should not be blank.')
      const task = this.add(body, user)
      afterwards(() => {
        this.#tell('task.created', task)
        if (task.assignees.length > 0) this.#tell('task.assigned', task)
      })
      return task
    })
    web.on('GET /api/tasks/:id', exchange => {
      const task = this.#find(exchange)
      const children = this.tasks.filter(({ parentId }) => parentId === task.id)
      return values(exchange.query, 'withChildren').includes('true') ? { ...task, children } : task
    })
    web.on('DELETE /api/tasks/:id', exchange => {
      const task = this.#find(exchange)
      this.tasks.splice(this.tasks.indexOf(task), 1)
      // The siblings are collected after the splice, so the removed task is no longer among them.
      renumber(this.#siblings(task.workspaceId, task.parentId))
      exchange.afterwards(() => this.#tell('task.deleted', task))
    })

    // The common frame of the routes that alter one task: find it, apply the change, stamp it,
    // queue the event. When apply throws, neither the stamp nor the event happens. Routes that
    // start with DELETE answer with nothing, although the task lives on and is still announced.
    const change = (route: string, event: string, apply: (task: KeptTask, exchange: Exchange) => void) =>
      web.on(route, exchange => {
        const task = this.#find(exchange)
        apply(task, exchange)
        task.updatedAt = new Date().toISOString()
        exchange.afterwards(() => this.#tell(event, task))
        return route.startsWith('DELETE') ? undefined : task
      })
    change('PATCH /api/tasks/:id', 'task.updated', (task, { body }) => {
      if (body.title !== undefined && !body.title.trim()) {
        throw invalid('title', 'This value should not be blank.')
      }
      Object.assign(task, body)
    })
    change('PATCH /api/tasks/:id/status', 'task.status_changed', (task, { body }) => {
      task.status = this.#column(task.workspaceId, body.statusId)
    })
    change('PATCH /api/tasks/:id/position', 'task.moved', (task, { body: { afterId, statusId } }) => {
      if (statusId) task.status = this.#column(task.workspaceId, statusId)
      const siblings = this.#siblings(task.workspaceId, task.parentId)
      const others = siblings.filter(other => other !== task)
      // Places count from 1. To move C behind A among A, B, C, the others are A and B, the index
      // of A is 0 and the place is 2, which gives A, C, B. Without a match findIndex yields -1, so
      // the task goes to place 1, the top.
      moveTo(siblings, task, others.findIndex(({ id }) => id === afterId) + 2)
    })
    change('PATCH /api/tasks/:id/workspace', 'task.updated', (task, { body: { workspaceId, statusId } }) => {
      const board = this.boards.find(({ id }) => id === workspaceId)
      if (!board) throw notFound()
      const position = this.#siblings(workspaceId, null).length + 1
      // Looked up before anything is assigned, so a column that is not on the target board leaves
      // the task where it was. Without a statusId the first column of that board is taken.
      const status = this.#column(workspaceId, statusId ?? board.statuses[0]?.id)
      Object.assign(task, { workspaceId, parentId: null, position, status })
    })
    change('POST /api/tasks/:id/assignees', 'task.assigned', (task, { body }) => {
      // The set keeps a member from being listed twice. Assigning somebody again still stamps the
      // task and sends the event.
      task.assignees = [...new Set([...task.assignees, body.userUuid])]
    })
    change('DELETE /api/tasks/:id/assignees/:user', 'task.reassigned', (task, { params }) => {
      task.assignees = task.assignees.filter(uuid => uuid !== params.user)
    })
    change('DELETE /api/tasks/:id/sources/:source', 'task.updated', (task, { params }) => {
      task.sources = task.sources.filter(({ id }) => id !== params.source)
    })
  }

  #find({ params }: Exchange): KeptTask {
    const task = this.tasks.find(({ id }) => id === params.id)
    if (!task) throw notFound()
    return task
  }

  #column(boardId: string, statusId: string): TaskStatus {
    const status = this.boards.find(({ id }) => id === boardId)?.statuses.find(({ id }) => id === statusId)
    if (!status) throw invalid('statusId', 'This column is not on the board.')
    return status
  }

  /** In their order. */
  #siblings(boardId: string, parentId: string | null): KeptTask[] {
    // The array is new but the tasks in it are the stored ones: sorting does not disturb
    // this.tasks, while a change to an element changes the record.
    return this.tasks
      .filter(task => task.workspaceId === boardId && task.parentId === parentId)
      .sort((a, b) => a.position - b.position)
  }

  #tell(eventType: string, task: KeptTask): void {
    this.#notifier.send(eventType, { ...task, eventType, changes: {} })
  }
}

/**
 * Stands below the class that uses it. This works because it is read while a request is answered,
 * after the whole module has run. It holds twelve names, from task.create to workspace.delete.
 */
const allPermissions = ['task', 'status', 'workspace'].flatMap(entity =>
  ['create', 'read', 'update', 'delete'].map(action => `${entity}.${action}`),
)
