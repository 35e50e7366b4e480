/*
 * Keeps tasks and their files in memory and answers the HTTP routes that list, create, change and
 * delete them. A route for one task finds it behind a permission check and a board visibility
 * check, then works on the kept record in place. Subtasks are not nested in storage: all tasks sit
 * in one flat array, linked by parentId and ordered by a position that counts from 1 among
 * siblings. What leaves as a task or an event is a copy built for one member, since restricted
 * attachments differ by viewer. Events are handed to the exchange's afterwards callback once the
 * change has succeeded.
 */
import { addDays, startOfToday } from 'date-fns'
import { TASK_PRIORITIES, type Task, type TaskAttachment } from '../../../features/tasks/taskRecords.ts'
import type { Directory, Member } from '../directory.ts'
import { samplePdf } from '../files.ts'
import { moveTo, paged, passes, renumber, values } from '../lists.ts'
import type { Realtime } from '../realtime.ts'
import { type Body, type Exchange, invalid, notFound, Refusal, type WebServer } from '../webServer.ts'
import { Boards, type Kept } from './boards.ts'
import { firstTasks, withEveryFile } from './firstTasks.ts'
import { Grants } from './grants.ts'
import { sampleFiles } from './sampleFiles.ts'

/**
 * The subtask count and the children are left out because #shown works them out from the flat list
 * at each reading, so they cannot go stale.
 */
type KeptTask = Omit<Kept<Task>, 'subtaskCount' | 'children' | 'attachments'> & {
  attachments: Kept<TaskAttachment>[]
}

/** Tasks on boards, with subtasks and files. */
export class Tasks {
  /**
   * Holds every level of every board in order of creation. For the order a user sees, go through
   * #siblings, which sorts by position.
   */
  readonly tasks: KeptTask[] = []
  readonly grants: Grants
  readonly boards: Boards
  readonly #directory: Directory
  readonly #notifier: Realtime
  /** By the ids of their attachments. */
  readonly #files = new Map<string, File>()
  /**
   * Raised before use, so the first task is task-1, and an id is not given out again after its
   * task is deleted.
   */
  #lastId = 0

  constructor(directory: Directory, notifier: Realtime) {
    this.#directory = directory
    this.#notifier = notifier
    this.grants = new Grants(directory, notifier)
    this.boards = new Boards(directory, notifier, this.grants)
    // Lets the boards ask about tasks without holding this object. Without a statusId, a task in
    // any column of the board counts.
    this.boards.holdsTasks = (boardId, statusId) =>
      this.tasks.some(task => task.workspaceId === boardId && (!statusId || task.status.id === statusId))
    this.#addFirst()
  }

  /**
   * Goes straight to add and #attach, so no task permission is asked for and no task event is
   * sent.
   */
  #addFirst(): void {
    const owner = this.#directory.member(1)
    const first = [
      [this.boards.add('Customer care', owner, 'lucide:headphones'), firstTasks.customerCare],
      [this.boards.add('Warehouse', owner), firstTasks.warehouse],
    ] as const
    // The others do not see this one.
    this.boards.add('Showroom', owner, 'lucide:lamp', [owner, this.#directory.member(2)])
    for (const [board, lines] of first) {
      // Here column is an index into the board's statuses, assignees are member numbers, and due
      // counts days from today: 2 becomes the local midnight that starts the day after tomorrow, 0
      // is today and null means no due date.
      for (const { column, due, assignees, subtasks, files, ...line } of lines) {
        const task = this.add(
          {
            ...line,
            description: line.description || null,
            workspaceId: board.id,
            statusId: board.statuses[column]!.id,
            dueDate: due === null ? null : addDays(startOfToday(), due).toISOString(),
            assignees: assignees.map(member => this.#directory.member(member).uuid),
          },
          owner,
        )
        // The files field is a count: 2 gives "Page 1.pdf" and "Page 2.pdf".
        const papers = Array.from({ length: files }, (_, index) => samplePdf(`Page ${index + 1}.pdf`))
        // One task, known by its title, gets the sample files instead of the numbered pages.
        for (const file of line.title === withEveryFile ? sampleFiles() : papers) {
          // #attach leaves a file pending until a later request confirms it. None will come for
          // these, so the mark is cleared at once.
          this.#attach(task, file, owner).pending = false
        }
        // Only title, board and parent are given, so a subtask lands in the board's first column
        // with normal priority and no assignees.
        for (const title of subtasks) this.add({ title, workspaceId: board.id, parentId: task.id }, owner)
      }
    }
  }

  /**
   * Fills in defaults but refuses nothing, so callers must check the title first. An unknown board
   * falls back to the first board and an unknown column to the first column, which means that both
   * must exist.
   */
  add(body: Body, creator: Member): KeptTask {
    const board = this.boards.boards.find(({ id }) => id === body.workspaceId) ?? this.boards.boards[0]!
    const parentId = body.parentId ?? null
    const now = new Date().toISOString()
    // The position is counted before the task joins the list, which puts it last: with three
    // siblings there already it gets 4. Sources receive a new id that replaces any they came with,
    // because id follows the spread.
    const task: KeptTask = {
      id: `task-${++this.#lastId}`,
      title: body.title,
      description: body.description ?? null,
      priority: body.priority ?? 'normal',
      status: board.statuses.find(({ id }) => id === body.statusId) ?? board.statuses[0]!,
      workspaceId: board.id,
      parentId,
      position: this.#siblings(board.id, parentId).length + 1,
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
    this.grants.serve(web)
    this.boards.serve(web)
    // Registers fixed paths such as /api/tasks/search before /api/tasks/:id, whose pattern fits
    // them too. The order matters to a server that takes the first match.
    this.#serveLists(web)
    this.#serveTasks(web)
    this.#serveChanges(web)
    this.#serveAttachments(web)
  }

  #serveLists(web: WebServer): void {
    // Evaluated anew for each request, so a change in who sees a board takes effect at the next
    // call.
    const visible = (user: Member) => this.tasks.filter(task => this.boards.isVisible(task.workspaceId, user))
    web.on('GET /api/tasks/assigned-count', ({ user }) => ({
      count: visible(user).filter(({ assignees }) => assignees.includes(user.uuid)).length,
    }))
    web.on('GET /api/tasks/search', exchange => {
      this.grants.require(exchange.user, 'task.read')
      // Without a search parameter this is an empty text, which every task contains, so all
      // visible tasks are found.
      const words = exchange.query.get('search')?.toLowerCase() ?? ''
      const found = visible(exchange.user).filter(
        ({ title, description, assignees }) =>
          `${title}\n${description ?? ''}`.toLowerCase().includes(words) ||
          // Somebody's tasks are found by their name alone.
          (exchange.query.has('assignees[]') && passes(exchange.query, 'assignees', ...assignees)),
      )
      return paged(
        exchange,
        found.map(task => this.#shown(task, exchange.user)),
      )
    })
    web.on('GET /api/tasks', exchange => {
      const { query, user } = exchange
      this.grants.require(user, 'task.read')
      const parent = query.get('parent')
      const isUnpaged = query.get('pagination') === 'false'
      // A missing parent parameter reads as null, and null is also the parentId of a top-level
      // task, so one comparison serves both cases. Filtering makes a new array, so the sort leaves
      // the kept list alone.
      const found = visible(user)
        // Pages hold a board's top level. An unpaged list has the subtasks too, like the count of one's own.
        .filter(task => task.parentId === parent || (isUnpaged && !parent))
        .filter(task => matches(task, query))
        .sort(byOrder(query))
      // Written into the query of the same exchange that paged receives. One more than was found
      // keeps the size above zero: 7 tasks give 8, an empty list gives 1.
      if (isUnpaged) query.set('itemsPerPage', String(found.length + 1))
      // In an unpaged list with children, a subtask can appear twice: as its own entry and inside
      // its parent.
      const isDeep = query.get('withChildren') === 'true'
      return paged(
        exchange,
        found.map(task => this.#shown(task, user, isDeep)),
      )
    })
  }

  #serveTasks(web: WebServer): void {
    web.on('POST /api/tasks', ({ user, body, afterwards }) => {
      this.grants.require(user, 'task.create')
      if (!body.title?.trim()) throw invalid('title', 'This value should not be blank.')
      const task = this.add(body, user)
      // Assignment is announced only if somebody was assigned, and a top-level task has no parent
      // to tell.
      afterwards(() => {
        this.#tell('task.created', task)
        if (task.assignees.length > 0) this.#tell('task.assigned', task)
        this.#tellParent('task.subtask_added', task.parentId)
      })
      return this.#shown(task, user)
    })
    web.on('GET /api/tasks/:id', exchange => {
      const task = this.#find(exchange, 'task.read')
      return this.#shown(task, exchange.user, values(exchange.query, 'withChildren').includes('true'))
    })
    web.on('DELETE /api/tasks/:id', exchange => {
      const task = this.#find(exchange, 'task.delete')
      // Collected before anything is removed, because #below walks the same list that the next
      // line shortens.
      const gone = [task, ...this.#below(task.id)]
      for (const each of gone) this.tasks.splice(this.tasks.indexOf(each), 1)
      // Has to follow the removal, or the deleted task would still be counted among its siblings.
      renumber(this.#siblings(task.workspaceId, task.parentId))
      // The kept objects outlive their removal from the list, so they can still be announced. The
      // parent comes last, and its subtaskCount no longer includes the task.
      exchange.afterwards(() => {
        for (const each of gone) this.#tell('task.deleted', each)
        this.#tellParent('task.subtask_removed', task.parentId)
      })
    })
  }

  #serveChanges(web: WebServer): void {
    // The common frame of all changes to one task: find it, apply the change, stamp updatedAt,
    // then announce. If apply throws, neither the stamp nor the events happen.
    const change = (route: string, event: string, apply: (task: KeptTask, exchange: Exchange) => void) =>
      web.on(route, exchange => {
        const task = this.#find(exchange, 'task.update')
        // Remembered before apply runs, since apply may give the task another parent.
        const { parentId } = task
        apply(task, exchange)
        task.updatedAt = new Date().toISOString()
        exchange.afterwards(() => {
          this.#tell(event, task)
          // A move from parent A to parent B tells A of a removal and B of an addition. Where
          // either end is the top level, #tellParent does nothing.
          if (task.parentId === parentId) return
          this.#tellParent('task.subtask_removed', parentId)
          this.#tellParent('task.subtask_added', task.parentId)
        })
        return route.startsWith('DELETE') ? undefined : this.#shown(task, exchange.user)
      })
    change('PATCH /api/tasks/:id', 'task.updated', (task, { body }) => {
      // An absent title means that it stays as it is; only one that was sent is checked for being
      // blank.
      if (body.title !== undefined && !body.title.trim()) {
        throw invalid('title', 'This value should not be blank.')
      }
      const { parentId } = body
      // Putting a task under itself or one of its descendants would close a loop, and the
      // recursion in #below and in a deep #shown would never end.
      if (parentId && [task, ...this.#below(task.id)].some(({ id }) => id === parentId)) {
        throw invalid('parentId', 'A task cannot be its own subtask.')
      }
      // An undefined parentId leaves the place alone, while null moves the task to the top level.
      const siblings = parentId === undefined ? null : this.#siblings(task.workspaceId, parentId)
      // The position comes after the body and so wins over one sent by the client. Under a parent
      // with two other subtasks the task becomes number 3. A null source adds nothing.
      Object.assign(task, body, siblings && { position: siblings.length + 1 })
    })
    change('PATCH /api/tasks/:id/status', 'task.status_changed', (task, { body }) => {
      task.status = this.boards.column(task.workspaceId, body.statusId)
    })
    change('PATCH /api/tasks/:id/position', 'task.moved', (task, { body: { afterId, statusId } }) => {
      if (statusId) task.status = this.boards.column(task.workspaceId, statusId)
      const siblings = this.#siblings(task.workspaceId, task.parentId)
      const others = siblings.filter(other => other !== task)
      // Counts among the others so that the task's old place does not shift the result. With A, B,
      // C and C moved after A, the index is 0 and the position 2. An unknown or missing afterId
      // gives -1, hence position 1, the front.
      moveTo(siblings, task, others.findIndex(({ id }) => id === afterId) + 2)
    })
    change('PATCH /api/tasks/:id/workspace', 'task.updated', (task, { user, body }) => {
      const { id, statuses } = this.boards.find(body.workspaceId, user)
      const status = this.boards.column(id, body.statusId ?? statuses[0]?.id)
      const position = this.#siblings(id, null).length + 1
      // Columns and parents belong to a board, so the task takes a column of the new board, the
      // first if none was named, and goes to the end of its top level.
      Object.assign(task, { workspaceId: id, parentId: null, position, status })
    })
    change('POST /api/tasks/:id/assignees', 'task.assigned', (task, { body }) => {
      // The set keeps a member who is already assigned from being listed twice.
      task.assignees = [...new Set([...task.assignees, body.userUuid])]
    })
    change('DELETE /api/tasks/:id/assignees/:user', 'task.reassigned', (task, { params }) => {
      // Removing somebody who is not assigned changes nothing in the list, but the task is still
      // stamped and announced.
      task.assignees = task.assignees.filter(uuid => uuid !== params.user)
    })
    change('DELETE /api/tasks/:id/sources/:source', 'task.updated', (task, { params }) => {
      task.sources = task.sources.filter(({ id }) => id !== params.source)
    })
    change('PATCH /api/tasks/:id/attachments', 'task.updated', (task, { user, body }) => {
      const { ids, restricted, users } = body
      for (const file of task.attachments) {
        // Ids that are not among this task's attachments are passed over without an error.
        if (!ids.includes(file.id)) continue
        if (file.uploaderUuid !== user.uuid) throw new Refusal(403, 'Access Denied.')
        // Confirms the upload too, by clearing pending. Lifting a restriction empties the list of
        // users, so an old one does not linger.
        Object.assign(file, { restricted, users: restricted ? users : [], pending: false })
      }
    })
    change('DELETE /api/tasks/:id/attachments/:file', 'task.updated', (task, { params }) => {
      if (!task.attachments.some(({ id }) => id === params.file)) throw notFound()
      task.attachments = task.attachments.filter(({ id }) => id !== params.file)
      // The content is kept apart from the record, so it has to be dropped separately.
      this.#files.delete(params.file!)
    })
  }

  #serveAttachments(web: WebServer): void {
    web.on('POST /api/tasks/:id/attachments', exchange => {
      const task = this.#find(exchange, 'task.update')
      // A form field can also hold plain text, and such values are dropped before the check for an
      // empty upload.
      const files = exchange.form.getAll('files[]').filter(file => file instanceof File)
      if (files.length === 0) throw new Refusal(400, 'No file was uploaded.')
      // No event goes out here. The files stay pending until the PATCH route for attachments
      // confirms them and tells the board.
      return { attachments: files.map(file => this.#attach(task, file, exchange.user)) }
    })
    web.on('GET /api/tasks/:id/attachments/:file/content', exchange => {
      const task = this.#find(exchange, 'task.read')
      const isSeen = task.attachments.some(
        file => file.id === exchange.params.file && maySee(file, exchange.user),
      )
      const file = this.#files.get(exchange.params.file!)
      // A file the member may not see gets the same answer as one that does not exist.
      if (!isSeen || !file) throw notFound()
      return file
    })
  }

  #attach(task: KeptTask, file: File, uploader: Member): Kept<TaskAttachment> {
    const id = crypto.randomUUID()
    this.#files.set(id, file)
    const url = `/api/tasks/${task.id}/attachments/${id}/content`
    // An empty type becomes the general binary one. Images serve as their own thumbnails, at full
    // size.
    const attachment: Kept<TaskAttachment> = {
      id,
      name: file.name,
      type: file.type || 'application/octet-stream',
      size: file.size,
      url,
      thumbnailUrl: file.type.startsWith('image/') ? url : null,
      uploaderUuid: uploader.uuid,
      restricted: false,
      users: [],
      createdAt: new Date().toISOString(),
      pending: true,
    }
    task.attachments.push(attachment)
    return attachment
  }

  #find({ params, user }: Exchange, permission: string): KeptTask {
    this.grants.require(user, permission)
    const task = this.tasks.find(({ id }) => id === params.id)
    // A task on a hidden board is answered like a missing one, so its existence does not show.
    if (!task || !this.boards.isVisible(task.workspaceId, user)) throw notFound()
    return task
  }

  /** In their order. */
  #siblings(boardId: string, parentId: string | null): KeptTask[] {
    // The array is new, but its items are the kept records: sorting it leaves the store alone,
    // while setting a position on an item changes the store.
    return this.tasks
      .filter(task => task.workspaceId === boardId && task.parentId === parentId)
      .sort((a, b) => a.position - b.position)
  }

  /** All subtasks, and theirs. */
  #below(id: string): KeptTask[] {
    // Goes depth first: with B and C below A, and D below B, the result for A is B, D, C. It ends
    // only because no task may be its own descendant.
    return this.tasks
      .filter(({ parentId }) => parentId === id)
      .flatMap(task => [task, ...this.#below(task.id)])
  }

  /** The record as one member gets it. */
  #shown(task: KeptTask, { uuid }: Pick<Member, 'uuid'>, isDeep = false): Task {
    // Only direct children count towards subtaskCount, whether or not they are included.
    const children = this.#siblings(task.workspaceId, task.id)
    return {
      ...task,
      subtaskCount: children.length,
      attachments: task.attachments.filter(file => maySee(file, { uuid })),
      ...(isDeep && { children: children.map(child => this.#shown(child, { uuid }, true)) }),
    }
  }

  /**
   * Builds a separate copy for each member of the audience, because a restricted file must be left
   * out for some of them.
   */
  #tell(eventType: string, task: KeptTask): void {
    for (const uuid of this.boards.audienceOf(task.workspaceId)) {
      this.#notifier.send(eventType, { ...this.#shown(task, { uuid }), eventType, changes: {} }, [uuid])
    }
  }

  #tellParent(eventType: string, parentId: string | null): void {
    // A null parentId matches no task, and neither does a parent deleted in the meantime; both end
    // quietly.
    const parent = this.tasks.find(({ id }) => id === parentId)
    if (parent) this.#tell(eventType, parent)
  }
}

/**
 * The uploader keeps access to a restricted file even when missing from its users.
 */
const maySee = ({ restricted, uploaderUuid, users }: TaskAttachment, { uuid }: Pick<Member, 'uuid'>) =>
  !restricted || uploaderUuid === uuid || users.includes(uuid)

function matches(task: KeptTask, query: URLSearchParams): boolean {
  const [before, after] = [query.get('dueDate[before]'), query.get('dueDate[after]')]
  // Every comparison with NaN is false, so a task without a due date drops out as soon as either
  // bound is given and stays when there is none.
  const due = task.dueDate === null ? Number.NaN : Date.parse(task.dueDate)
  // Both bounds are whole days in local time and include the day named, so the same day given
  // twice finds whatever is due at any hour of it.
  return (
    passes(query, 'workspace', task.workspaceId) &&
    passes(query, 'status', task.status.id) &&
    passes(query, 'priority', task.priority) &&
    passes(query, 'assignees.userUuid', ...task.assignees) &&
    passes(query, 'creatorUuid', task.creatorUuid) &&
    (!before || due <= Date.parse(`${before}T23:59:59.999`)) &&
    (!after || due >= Date.parse(`${after}T00:00`))
  )
}

/** What has no due date comes last, either way. */
function byOrder(query: URLSearchParams) {
  // Only the first order parameter counts: order[dueDate]=desc gives the field dueDate and the
  // direction desc. Without one, tasks go by position, ascending.
  const [name = 'order[position]', direction] = [...query].find(([name]) => name.startsWith('order[')) ?? []
  const field = name.slice('order['.length, -1) as
    | 'position'
    | 'dueDate'
    | 'priority'
    | 'createdAt'
    | 'updatedAt'
  // Priorities compare by their place in TASK_PRIORITIES, not by alphabet. The time stamps are ISO
  // texts in UTC, whose order as text is their order in time.
  const sortedBy = (task: KeptTask) =>
    field === 'priority' ? TASK_PRIORITIES.indexOf(task.priority) : task[field]
  const sign = direction === 'desc' ? -1 : 1
  return (a: KeptTask, b: KeptTask) => {
    const [first, second] = [sortedBy(a), sortedBy(b)]
    // Ties, including two tasks without a due date, go by ascending position in both directions.
    if (first === second) return a.position - b.position
    // Returns before the sign is applied, which keeps the direction from turning these cases
    // round.
    if (first === null || second === null) return first === null ? 1 : -1
    return first < second ? -sign : sign
  }
}
