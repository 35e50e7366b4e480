import { FileText, Info, Megaphone, Pencil, Tag, Trash2, Users, Workflow } from 'lucide-react'
import { useRowMenu } from '@/ui/overlays/useRowMenu'
import { isCallFlowEditorSet } from './CallFlowEditor'
import { hasCallerName, type PhoneNumberRow } from './numberRows'

export type NumberDialog = 'details' | 'label' | 'callerName' | 'users' | 'callFlow' | 'instructions' | 'edit'

export function useNumberMenu(open: (dialog: NumberDialog, row: PhoneNumberRow) => void) {
  return useRowMenu<PhoneNumberRow>(row => {
    const entry = (id: NumberDialog, label: string, Icon: typeof Info) => ({
      id,
      label,
      Icon,
      onClick: () => open(id, row),
    })
    return [
      entry('details', 'Show Details…', Info),
      { ...entry('label', 'Edit Label', Tag), startsGroup: true },
      ...(hasCallerName(row) ? [entry('callerName', 'Set up Caller Name (CNAM)', Megaphone)] : []),
      entry('users', 'Manage Users', Users),
      { ...entry('callFlow', 'Configure Call Flow', Workflow), isDisabled: !isCallFlowEditorSet },
      entry('instructions', 'Transcript summary instructions', FileText),
      entry('edit', 'Edit', Pencil),
      // The service has no way to give a number back.
      {
        id: 'remove',
        label: 'Remove',
        Icon: Trash2,
        onClick: () => {},
        isDisabled: true,
        isDestructive: true,
        startsGroup: true,
      },
    ]
  }, 'w-64')
}
