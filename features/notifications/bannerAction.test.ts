import { expect, it } from 'vitest'
import { bannerAction } from './bannerAction'

it.each([
  ['/tasks', '  ', { target: '/tasks', isRoute: true, label: 'Open' }],
  ['https://example.com/pay', ' Pay now ', { isRoute: false, label: 'Pay now' }],
  ['//example.com', null, null],
  ['/\\example.com', null, null],
  ['mailto:ann@example.com', null, null],
  ['javascript:alert(1)', null, null],
  ['tasks', null, null],
  [null, 'Open', null],
])('leads to %s', (actionUrl, actionLabel, action) => {
  const found = bannerAction({ actionUrl, actionLabel })
  if (action) expect(found).toMatchObject(action)
  else expect(found).toBeNull()
})
