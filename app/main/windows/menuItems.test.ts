import { expect, it } from 'vitest'
import { sanitizeMenuItems } from './menuItems'

const one = (entry: unknown) => sanitizeMenuItems([entry])[0] as Record<string, unknown> | undefined

it('takes only what is a menu', () => {
  expect(sanitizeMenuItems('menu')).toEqual([])
  expect(sanitizeMenuItems([null, 5, { id: 'a' }, { label: 'no id' }, { id: 7, label: 'x' }])).toEqual([])
  expect(one({ type: 'separator', label: 'x' })).toEqual({ type: 'separator' })
  expect(one({ id: 'i'.repeat(150), label: 'l'.repeat(300) })).toEqual({
    id: 'i'.repeat(100),
    label: 'l'.repeat(200),
    enabled: true,
  })
})

it('shows 50 items of 60 and three levels of four', () => {
  const items = Array.from({ length: 60 }, (_, index) => ({ id: `${index}`, label: 'x' }))
  expect(sanitizeMenuItems(items)).toHaveLength(50)

  const nested = (depth: number): object => ({
    label: `${depth}`,
    submenu: depth < 3 ? [nested(depth + 1)] : [],
  })
  expect(one(nested(0))).toMatchObject({
    id: null,
    submenu: [{ label: '1', submenu: [{ label: '2', submenu: [] }] }],
  })
})

it.each([
  ['CmdOrCtrl+Shift+K', true],
  ['Alt+Delete', true],
  ['Escape', true],
  ['Ctrl+Alt+Shift+7', true],
  ['Ctrl+F5', false],
  ['Hyper+K', false],
  ['Ctrl+Alt+Shift+Cmd+K', false],
  ['ctrl+k', false],
  ['Ctrl+K\n', false],
])('accelerator %j is shown: %s', (accelerator, shown) => {
  expect(one({ id: 'a', label: 'x', accelerator })?.accelerator).toBe(shown ? accelerator : undefined)
})

it.each([
  ['data:image/png;base64,AAAA', true],
  ['data:image/jpeg;base64,AAAA', false],
  ['/etc/passwd', false],
  [`data:image/png;base64,${'A'.repeat(200_000)}`, false],
])('icon %.40s is kept: %s', (icon, kept) => {
  expect(one({ id: 'a', label: 'x', icon })?.icon).toBe(kept ? icon : undefined)
})
