import { expect, it } from 'vitest'
import { drawUnreadDot } from './drawUnreadDot'

it('draws a red dot in the top right corner, with a ring cut out around it', () => {
  const size = 40 // dot: radius 8 around (32, 8); ring: up to 10.5
  const white = [255, 255, 255, 255]
  const pixels = new Uint8Array(size * size * 4).fill(255)
  drawUnreadDot(pixels, size, size)
  const pixel = (x: number, y: number) => [...pixels.subarray((y * size + x) * 4).subarray(0, 4)]

  expect(pixel(32, 8)).toEqual([59, 59, 229, 255])
  expect(pixel(38, 8)).toEqual([59, 59, 229, 255])
  expect(pixel(22, 8)).toEqual([0, 0, 0, 0])
  expect(pixel(20, 8)).toEqual(white)
  expect(pixel(32, 20)).toEqual(white)
  expect(pixel(0, 39)).toEqual(white)
})
