import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { Avatar, type AvatarProps } from './Avatar'

async function fallbackOf(props: AvatarProps) {
  const { container } = await render(<Avatar {...props} />)
  return container.querySelector<HTMLElement>('[data-slot=avatar-fallback]')!
}

it.each([
  [{ name: 'alpha beta gamma' }, 'AG'],
  [{ name: 'alpha', initials: 'ABCD' }, 'ABC'],
  [{ name: 'Ann Lee', imageUrl: '/no-such-picture.png' }, 'AL'],
  [{ colorSeed: '+14155550164' }, ''],
])('%o shows %s', async (props, initials) => {
  const fallback = await fallbackOf(props)
  expect(fallback.textContent).toBe(initials)
  expect(fallback.querySelector('svg') === null).toBe(initials !== '')
})

it.each([
  ['A', 'rgb(130, 177, 255)'],
  ['AB', 'rgb(114, 213, 253)'],
])('%s keeps its colour', async (colorSeed, top) => {
  expect((await fallbackOf({ colorSeed })).style.background).toContain(top)
})

it.each([
  ['#FFCD6A', 'rgb(0, 0, 0)'],
  ['#665fff', 'rgb(255, 255, 255)'],
  ['yellow', 'rgb(255, 255, 255)'],
  ['#ff0', 'rgb(255, 255, 255)'],
])('writes on %s in %s', async (fallbackColor, color) => {
  expect((await fallbackOf({ name: 'A', fallbackColor })).style.color).toBe(color)
})
