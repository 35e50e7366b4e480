import { expect, it } from 'vitest'
import type { Task, TaskStatus } from '../../taskRecords'
import { columnTargetId, dropOf, holdOver, layoutBoard } from './boardLayout'

const statuses = ['todo', 'doing', 'done'].map(id => ({ id }) as TaskStatus)
/** Ids with their columns, in the order of the whole board. */
const board = 'a:todo x:doing b:todo y:doing c:todo'
const tasks = board.split(' ').map(text => {
  const [id, status] = text.split(':')
  return { id, status: { id: status } } as Task
})

/** Drags a card over one target after the other and drops it. */
const drag = (id: string, ...targets: string[]) =>
  dropOf(
    targets.reduce((layout, target) => holdOver(layout, id, target), layoutBoard(statuses, tasks)),
    tasks,
    id,
  )

it.each([
  ['nowhere', 'b', [], null],
  ['through other columns to the top', 'b', ['c', 'x', 'c', 'a', 'b'], { afterId: null }],
  ['back between its neighbours', 'b', ['x', 'c'], null],
  ['down in its column', 'a', ['b', 'c'], { afterId: 'c' }],
  ['to the top of its column', 'y', ['x'], { afterId: 'a' }],
  ['to the top of the board', 'c', ['a'], { afterId: null }],
  ['between two cards of another column', 'a', ['y'], { afterId: 'x', statusId: 'doing' }],
  ['to the end of another column', 'a', [columnTargetId('doing')], { afterId: 'y', statusId: 'doing' }],
  ['into an empty column', 'a', [columnTargetId('done')], { afterId: 'c', statusId: 'done' }],
  ['over a stranger', 'a', ['gone'], null],
])('tells the service of a card dragged %s', (_, id, targets, drop) => {
  expect(drag(id, ...targets)).toEqual(drop)
})

it('leaves columns alone that a card neither leaves nor enters', () => {
  const before = layoutBoard(statuses, tasks)
  const after = holdOver(before, 'a', 'x')
  expect(after.done).toBe(before.done)
})
