import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { NativeMenuItem } from './nativeContextMenu'

const invoke = vi.fn()

/** The hook as a page loads it, with or without a host around it. */
async function load(desktopBridge?: object) {
  vi.stubGlobal('window', { desktopBridge })
  vi.resetModules()
  const { useNativeContextMenu: getShow } = await import('./nativeContextMenu')
  return getShow()
}

const ran: string[] = []
const action = (id: string, onClick = () => void ran.push(id)) => ({ id, label: id, onClick })
const items: NativeMenuItem[] = [
  { type: 'separator' },
  {
    type: 'submenu',
    label: 'More',
    submenu: [action('twice', () => void ran.push('inner')), { ...action('copy'), enabled: false }],
  },
  action('twice', () => void ran.push('outer')),
]

beforeEach(() => {
  ran.length = 0
  invoke.mockReset()
})
afterEach(() => void vi.unstubAllGlobals())

it.each([
  ['copy', ['copy']],
  // The first in reading order.
  ['twice', ['inner']],
  [null, []],
  ['unknown', []],
])('the choice %s runs %j', async (chosen, expected) => {
  const show = await load({ invoke })
  invoke.mockResolvedValue(chosen)
  expect(await show(items)).toBe(true)
  expect(ran).toEqual(expected)
})

it('tells the host what it can show, without the functions', async () => {
  const show = await load({ invoke })
  invoke.mockResolvedValue(null)
  await show(items)
  expect(structuredClone(invoke.mock.calls)).toEqual([
    [
      'show-context-menu',
      {
        items: [
          { type: 'separator' },
          {
            label: 'More',
            submenu: [
              { id: 'twice', label: 'twice' },
              { id: 'copy', label: 'copy', enabled: false },
            ],
          },
          { id: 'twice', label: 'twice' },
        ],
      },
    ],
  ])
})

it('leaves the menu to the page in a browser', async () => {
  const show = await load()
  expect(await show(items)).toBe(false)
})
