import { useUsersStore } from './usersStore'

/** A colleague's name; empty until the colleagues are read, since an id tells nobody anything. */
export function useUserName(uuid: string): string {
  return useUsersStore(s => (s.usersByUuid[uuid] || s.allUsersFetched ? s.getUserDisplayName(uuid) : ''))
}
