import { useUsersStore } from '@/features/directory/usersStore'

/** Follows the directory, which may load later. */
export function UserName({ uuid }: { uuid: string }) {
  return useUsersStore(s => s.getUserDisplayName(uuid))
}
