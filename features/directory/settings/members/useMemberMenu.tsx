import { History, type LucideIcon, MailPlus, Pencil, ShieldCheck, Trash2 } from 'lucide-react'
import { useCallback, useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { useNativeContextMenu } from '@/core/desktop/nativeContextMenu'
import type { User } from '@/core/services/records'
import { signInHistoryHref } from '@/features/settings/signInHistoryHref'
import { DropdownMenuItem, DropdownMenuSeparator } from '@/ui/overlays/DropdownMenu'
import { type Point, PointerMenu } from '@/ui/overlays/PointerMenu'

interface MemberActions {
  edit(member: User): void
  remove(member: User): void
}

interface Entry {
  id: string
  label: string
  Icon: LucideIcon
  onClick(): void
  isDisabled?: boolean
}

/** The menu of a row: the system's own, or in a browser one at the given place. */
export function useMemberMenu(actions: MemberActions) {
  const navigate = useNavigate()
  const showNativeMenu = useNativeContextMenu()
  const [opened, setOpened] = useState<{ member: User; point: Point } | null>(null)
  const [isOpen, setOpen] = useState(false)

  const entriesFor = (member: User): Entry[] => [
    { id: 'edit', label: 'Edit…', Icon: Pencil, onClick: () => actions.edit(member) },
    { id: 'role', label: 'Change Role…', Icon: ShieldCheck, onClick: () => actions.edit(member) },
    {
      id: 'history',
      label: 'Sign-in History',
      Icon: History,
      onClick: () => void navigate(signInHistoryHref({ user: member.id })),
    },
    // The service has no way to send an invitation again.
    { id: 'invite', label: 'Resend Invite', Icon: MailPlus, onClick: () => {}, isDisabled: true },
  ]
  const removal = (member: User) => ({
    id: 'remove',
    label: 'Remove…',
    onClick: () => actions.remove(member),
  })

  const latest = useRef({ entriesFor, removal })
  useEffect(() => {
    latest.current = { entriesFor, removal }
  })

  const open = useCallback(
    async (member: User, point: Point) => {
      const { entriesFor, removal } = latest.current
      const items = entriesFor(member).map(({ id, label, onClick, isDisabled }) => ({
        id,
        label,
        onClick,
        enabled: !isDisabled,
      }))
      if (await showNativeMenu([...items, { type: 'separator' }, removal(member)])) return
      setOpened({ member, point })
      setOpen(true)
    },
    [showNativeMenu],
  )

  const element = (
    <PointerMenu
      point={isOpen && opened ? opened.point : null}
      onClose={() => setOpen(false)}
      className="w-44"
    >
      {opened && (
        <>
          {entriesFor(opened.member).map(({ id, label, Icon, onClick, isDisabled }) => (
            <DropdownMenuItem key={id} disabled={isDisabled} onSelect={onClick}>
              <Icon />
              {label}
            </DropdownMenuItem>
          ))}
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onSelect={removal(opened.member).onClick}>
            <Trash2 />
            Remove…
          </DropdownMenuItem>
        </>
      )}
    </PointerMenu>
  )
  return { open, element }
}
