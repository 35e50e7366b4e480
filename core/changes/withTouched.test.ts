import { expect, it } from 'vitest'
import { withTouched } from './withTouched'

it('keeps what a colleague has written meanwhile, but not over what was touched here', () => {
  const latest = { name: 'Theirs', body: 'Theirs' }
  const start = { name: 'Old', body: 'Old' }
  expect(withTouched(latest, start, { name: 'Mine', body: 'Old' })).toEqual({ name: 'Mine', body: 'Theirs' })
})
