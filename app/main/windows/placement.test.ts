import { expect, it } from 'vitest'
import { clampCallHeight, firstCallBounds, noticeBounds } from './placement'

const area = (height: number, top = 0) => ({ x: 0, y: top, width: 1920, height })

it.each([
  ['too small', 50, 1040, 80],
  ['as asked', 400, 1040, 400],
  ['more than 85 %', 5000, 1040, 884],
  ['a low screen', 5000, 700, 640],
])('call window, %s', (_case, asked, screen, height) => {
  expect(clampCallHeight(asked, area(screen))).toBe(height)
})

it('puts the first call into the middle of the free area', () => {
  expect(firstCallBounds(area(1050, 30))).toEqual({ x: 815, y: 475, width: 290, height: 160 })
})

it.each([
  ['grows upwards to 80 %', 1000, area(900), { y: 164, height: 720 }],
  ['keeps a least height', 10, area(900), { y: 804, height: 80 }],
  ['stays clear of a panel above', 500, area(1050, 30), { y: 564, height: 500 }],
])('notices: %s', (_case, asked, screen, bounds) => {
  expect(noticeBounds(asked, screen)).toEqual({ x: 1524, width: 380, ...bounds })
})
