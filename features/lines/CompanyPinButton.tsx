import { Pin } from 'lucide-react'
import { toast } from 'sonner'
import { cn } from '@/core/cn'
import { useUserPinsStore } from '@/features/pins/userPinsStore'
import { IconButton } from '@/ui/controls/IconButton'

/** Stands in a row of class `group`: shown with the pointer or the focus there, and while the company is pinned. */
export function CompanyPinButton({ uuid }: { uuid: string }) {
  const isPinned = useUserPinsStore(s => s.isPinned('company', uuid))
  const togglePin = useUserPinsStore(s => s.togglePin)
  const toggle = () =>
    togglePin('company', uuid).catch(() =>
      toast.error(isPinned ? "Couldn't unpin the company" : "Couldn't pin the company"),
    )
  return (
    <IconButton
      label={isPinned ? 'Unpin from toolbar' : 'Pin to toolbar'}
      onClick={toggle}
      className={cn(
        'size-6',
        !isPinned && 'opacity-0 group-focus-within:opacity-100 group-hover:opacity-100',
      )}
    >
      <Pin className={cn('size-3.5', isPinned && 'fill-current text-link')} />
    </IconButton>
  )
}
