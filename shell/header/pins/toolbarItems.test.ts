import { expect, it } from 'vitest'
import type { PinType, UserPin } from '@/features/pins/pinsClient'
import { countFitting, pinsOf, takes, toolbarItems } from './toolbarItems'

const pin = (id: number, type: PinType, position = id): UserPin => ({
  id,
  type,
  position,
  reference: `${id}`,
})
const folder = { id: 9, name: 'Key accounts', position: 1, pinIds: [2, 3] }

it('orders companies, folders and pins, and shows a company never inside a folder', () => {
  const pins = [pin(1, 'chat', 4), pin(2, 'company', 3), pin(3, 'conversation', 2), pin(4, 'chat', 1)]
  const items = toolbarItems({ pins, folders: [folder] })
  expect(items.map(({ key }) => key)).toEqual(['p2', 'f9', 'p4', 'p1'])
  expect(pinsOf(items[1]!).map(({ id }) => id)).toEqual([3])
})

it.each([
  [[100, 100], 240, 0, 2],
  [[100, 100], 235, 0, 1],
  // An open editor takes room as well.
  [[100, 100], 240, 150, 0],
  [[], 40, 0, 0],
])('of the chips %j in %i px beside an editor of %i it shows %i', (widths, width, editor, count) => {
  expect(countFitting(widths, width, editor)).toBe(count)
})

it.each([
  ['a room on a folder', { folder }, { pin: pin(1, 'chat') }, true],
  ['a room on a conversation', { pin: pin(2, 'conversation') }, { pin: pin(1, 'chat') }, true],
  ['a company on a folder', { folder }, { pin: pin(1, 'company') }, false],
  ['a company on a room', { pin: pin(2, 'chat') }, { pin: pin(1, 'company') }, false],
  ['a folder on a room', { pin: pin(2, 'chat') }, { folder }, false],
  ['a folder on a folder', { folder }, { folder }, true],
])('%s can be dropped: %s', (_, target, held, can) => expect(takes(target, held)).toBe(can))
