import { expect, it } from 'vitest'
import { ALL_NAV_IDS } from './navItems'
import { migrateSidebar, useSidebarStore } from './sidebarStore'

it.each([
  [
    { visibleIds: ['inbox', 'chats'] },
    'inbox email direct channels departments tasks calendar notes analytics team'.split(' '),
  ],
  [{}, [...ALL_NAV_IDS]],
  [null, [...ALL_NAV_IDS]],
  [
    { visibleIds: ['unknown', 'calls', 'calls'] },
    'calls email tasks calendar notes analytics team'.split(' '),
  ],
])('an older sidebar %j becomes %j', (stored, visibleIds) => {
  expect(migrateSidebar(stored)).toEqual({ visibleIds, isExpanded: true })
})

it('puts a destination back in its usual place', () => {
  const { addItem, removeItem } = useSidebarStore.getState()
  removeItem('calls')
  addItem('calls')
  expect(useSidebarStore.getState().visibleIds).toEqual([...ALL_NAV_IDS])
})
