import { expect, it } from 'vitest'
import { stepGroupIndex } from './stepGroupIndex'

it.each([
  [0, -1, 5, 4],
  [2, 1, 0, 0],
  [4, 1, 5, 0],
])('from %i, %i step leads among %i to %i', (index, step, count, next) =>
  expect(stepGroupIndex(index, step, count)).toBe(next),
)
