import { useMemo } from 'react'
import { useUsersStore } from '@/features/directory/usersStore'

export interface Person {
  uuid: string
  label: string
}

/** Everybody of the company, by name. */
export function usePeople(): readonly Person[] {
  const users = useUsersStore(s => s.allUsers)
  return useMemo(() => {
    const { getUserDisplayName } = useUsersStore.getState()
    return users
      .filter(({ uuid }) => uuid)
      .map(({ uuid }) => ({ uuid, label: getUserDisplayName(uuid) }))
      .sort((a, b) => a.label.localeCompare(b.label))
  }, [users])
}
