import { expect, it } from 'vitest'
import { centredRect, type DragMode, draggedRect } from './panelRect'

const space = { width: 800, height: 600 }
const minSize = { width: 200, height: 100 }

it.each([
  [900, 700, '24 32 752 536'],
  [400, 300, '200 150 400 300'],
  [401, 301, '200 150 401 301'],
])('a panel of %i x %i opens at %s', (width, height, expected) => {
  expect(Object.values(centredRect({ width, height }, space)).join(' ')).toBe(expected)
})

const panel = { x: 100, y: 100, w: 300, h: 200 }
const huge = { x: 20, y: 20, w: 900, h: 700 }

it.each([
  ['move', panel, [10, -20], '110 80 300 200'],
  ['move', panel, [-500, -500], '8 8 300 200'],
  ['move', panel, [900, 900], '492 392 300 200'],
  ['move', huge, [50, 50], '8 8 900 700'],
  ['e', panel, [900, 50], '100 100 692 200'],
  ['e', panel, [-900, 0], '100 100 200 200'],
  ['w', panel, [-900, 0], '8 100 392 200'],
  ['w', panel, [900, 0], '200 100 200 200'],
  ['n', panel, [0, 900], '100 200 300 100'],
  ['n', panel, [0, -900], '100 8 300 292'],
  ['s', panel, [0, 900], '100 100 300 492'],
  ['se', panel, [10, 20], '100 100 310 220'],
  ['nw', panel, [10, 20], '110 120 290 180'],
] as [DragMode, typeof panel, [number, number], string][])('%s %o by %o', (mode, start, travel, expected) => {
  expect(Object.values(draggedRect(start, mode, travel, minSize, space)).join(' ')).toBe(expected)
})
