/**
 * What the tasks service keeps. It says workspace and status for a board and its column. The company,
 * which the settings pages call a workspace too, is a `company` in the code.
 */

export const TASK_PRIORITIES = ['low', 'normal', 'high', 'critical'] as const
export type TaskPriority = (typeof TASK_PRIORITIES)[number]

/** A column of a board. */
export interface TaskStatus {
  id: string
  workspaceId: string
  name: string
  color: string | null
  /** From left to right. */
  position: number
}

/** A board. */
export interface Workspace {
  id: string
  name: string
  /** See `WorkspaceIcon`. */
  icon: string | null
  position: number
  creatorUuid: string
  /** Uuids. */
  members: readonly string[]
  statuses: readonly TaskStatus[]
}

export interface TaskAttachment {
  id: string
  name: string
  type: string
  size: number
  /** On the tasks service, as is the thumbnail. */
  url: string
  thumbnailUrl?: string | null
  uploaderUuid: string
  /** Only who uploaded it and `users` may see it. */
  restricted: boolean
  users: readonly string[]
  createdAt: string
  /** Uploaded, but nobody has said yet who may see it. */
  pending?: boolean
}

export interface NewTaskSource {
  type: 'conversation' | 'conversation_item'
  referenceId: string
}

/** What a task was made from. */
export interface TaskSource extends NewTaskSource {
  id: string
}

export interface Task {
  id: string
  title: string
  /** HTML. */
  description: string | null
  priority: TaskPriority
  status: TaskStatus
  workspaceId: string
  parentId: string | null
  /** Among its siblings, from 1. */
  position: number
  subtaskCount: number
  /** Only where a request asks for them. */
  children?: readonly Task[]
  /** Uuids. */
  assignees: readonly string[]
  creatorUuid: string
  /** The local midnight that begins the day. */
  dueDate: string | null
  createdAt: string
  updatedAt: string
  attachments: readonly TaskAttachment[]
  sources: readonly TaskSource[]
}

export interface NewTask {
  title: string
  workspaceId: string
  description?: string | null
  statusId?: string
  priority?: TaskPriority
  assignees?: readonly string[]
  dueDate?: string | null
  parentId?: string | null
  sources?: readonly NewTaskSource[]
}

export type TaskPatch = Partial<Pick<Task, 'title' | 'description' | 'priority' | 'dueDate' | 'parentId'>>

export interface AttachmentAccess {
  restricted: boolean
  users: readonly string[]
}

export interface TaskFilters {
  statusId?: string
  priority?: readonly TaskPriority[]
  assigneeUuid?: string
  creatorUuid?: string
  /** Days, as "yyyy-MM-dd". */
  dueBefore?: string
  dueAfter?: string
  withChildren?: boolean
}

export interface TaskSort {
  /** "position" is the order that the users made by hand. */
  field: 'position' | 'dueDate' | 'priority' | 'createdAt' | 'updatedAt'
  direction: 'asc' | 'desc'
}

/** What the notifier tells of tasks. */
export const TASK_EVENTS = [
  'task.created',
  'task.assigned',
  'task.reassigned',
  'task.status_changed',
  'task.moved',
  'task.updated',
  'task.due_date_changed',
  'task.subtask_added',
  'task.subtask_removed',
  'task.deleted',
] as const

/** A deletion may bring no more than the id. */
export type TaskEvent = Task & { eventType: (typeof TASK_EVENTS)[number]; changes?: unknown }

/** What it tells of boards and their columns. */
export const WORKSPACE_EVENTS = [
  'workspace.created',
  'workspace.updated',
  'workspace.deleted',
  'workspace.member_added',
  'workspace.member_removed',
  'status.created',
  'status.updated',
  'status.deleted',
] as const

export type WorkspaceEvent = Workspace & { eventType: string }
export type StatusEvent = TaskStatus & { eventType: string }

/** A grant: who may do what. */
export interface UserPermission {
  id: string
  userUuid: string
  /** See `TaskPermission`. */
  permission: string
}

/** Some answers list the subtasks as mere references: those are no records to keep. */
export function hasEmbeddedChildren(task: Task): task is Task & { children: readonly Task[] } {
  return Array.isArray(task.children) && typeof task.children[0] === 'object' && task.children[0] !== null
}
