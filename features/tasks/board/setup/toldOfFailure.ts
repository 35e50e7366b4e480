import { toast } from 'sonner'
import { useWorkspacesStore } from '../../workspacesStore'

/** Tells why a change to a board was refused; answers whether it was taken. */
export async function toldOfFailure(
  change: Promise<boolean>,
  otherwise = 'Something went wrong.',
): Promise<boolean> {
  const isSaved = await change
  if (!isSaved) toast.error(useWorkspacesStore.getState().error || otherwise)
  return isSaved
}
