import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { FlagIcon } from './FlagIcon'

it('draws the same flag for either case, and none for other codes', async () => {
  const { getByRole } = await render(
    <>
      <FlagIcon code="US" />
      <FlagIcon code="us" />
      <FlagIcon code="DE" />
      <FlagIcon code="USA" />
      <FlagIcon code="" />
    </>,
  )
  const [upper, lower, other, ...more] = getByRole('img')
    .elements()
    .map(flag => getComputedStyle(flag).backgroundImage)
  expect(upper).toContain('url(')
  expect(lower).toBe(upper)
  expect(other).not.toBe(upper)
  expect(more).toEqual([])
})
