import { expect, it } from 'vitest'
import { useEmailUiStore } from './emailUiStore'

it.each([
  [undefined, []],
  [{ selectedTagId: 'a' }, ['a']],
  [{ selectedTagIds: ['a', 7, 'b'], selectedTagId: 'c' }, ['a', 'b']],
])('reads the kept choice of tags %o', async (state, tagIds) => {
  localStorage.setItem(
    'marnu-email-ui',
    JSON.stringify({ state: state && { activeTab: 'sent', ...state }, version: 0 }),
  )
  await useEmailUiStore.persist.rehydrate()
  expect(useEmailUiStore.getState().selectedTagIds).toEqual(tagIds)
})
