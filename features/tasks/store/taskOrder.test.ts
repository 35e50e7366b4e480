import { describe, expect, it } from 'vitest'
import { insertIndexFor, type ListRow, projectDrop, resolveAfterId } from './taskOrder'

describe('projectDrop', () => {
  // a, with a1 (and a11 below that) and a2; then b; then c.
  const rows: ListRow[] = [
    { id: 'a', parentId: null, depth: 0 },
    { id: 'a1', parentId: 'a', depth: 1 },
    { id: 'a11', parentId: 'a1', depth: 2 },
    { id: 'a2', parentId: 'a', depth: 1 },
    { id: 'b', parentId: null, depth: 0 },
    { id: 'c', parentId: null, depth: 0 },
  ]
  const place = (depth: number, parentId: string | null, afterId: string | null) => ({
    depth,
    parentId,
    afterId,
  })

  it.each([
    ['half a step right becomes the first subtask of the row above', 'c', 'c', 10, place(1, 'b', null)],
    ['less than half a step stays', 'c', 'c', 9, place(0, null, 'b')],
    ['at the very top has no other place', 'c', 'a', 40, place(0, null, null)],
    ['left rises only as far as the row below allows', 'a11', 'a11', -60, place(1, 'a', 'a1')],
    ['below a deeper row joins the family at its own depth', 'c', 'b', 20, place(1, 'a', 'a2')],
    ['goes one level below the row above at most', 'c', 'a2', 90, place(3, 'a11', null)],
    ['at the end of a family may leave it', 'a2', 'a2', -20, place(0, null, 'a')],
  ])('a row that %s', (_, id, over, offset, expected) => {
    expect(projectDrop(rows, id, over, offset, 20)).toEqual(expected)
  })

  it('knows no place over a stranger', () => {
    expect(projectDrop(rows, 'a', 'gone', 0, 20)).toBeNull()
  })
})

it.each([
  ['from above after the target', 'a', 'c', 2],
  ['from below before the target', 'd', 'b', 1],
  ['from elsewhere before the target', 'x', 'b', 1],
  ['over nothing at the end', 'a', 'gone', 3],
])('an item dropped %s', (_, dragged, target, index) => {
  const all = ['a', 'b', 'c', 'd']
  const others = all.filter(id => id !== dragged)
  expect(insertIndexFor(others, all, dragged, target)).toBe(index)
})

it.each([
  ['below a card', ['b', 'd'], 1, 'b'],
  ['at the top, above a card that others of the board precede', ['b', 'd'], 0, 'a'],
  ['at the top of board and column', ['a', 'c'], 0, null],
  ['in an empty column', [], 0, 'd'],
])('a card dropped %s', (_, column, index, afterId) => {
  expect(resolveAfterId(['a', 'b', 'c', 'd'], column, index)).toBe(afterId)
})
