import { History, MailPlus, Pencil, ShieldCheck, Trash2 } from 'lucide-react'
import { useNavigate } from 'react-router'
import type { User } from '@/core/services/records'
import { signInHistoryHref } from '@/features/settings/signInHistoryHref'
import { useRowMenu } from '@/ui/overlays/useRowMenu'

interface MemberActions {
  edit(member: User): void
  remove(member: User): void
}

export function useMemberMenu(actions: MemberActions) {
  const navigate = useNavigate()
  return useRowMenu<User>(
    member => [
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
      {
        id: 'remove',
        label: 'Remove…',
        Icon: Trash2,
        onClick: () => actions.remove(member),
        isDestructive: true,
        startsGroup: true,
      },
    ],
    'w-44',
  )
}
