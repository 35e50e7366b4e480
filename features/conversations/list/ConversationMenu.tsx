import { RowMenu, type RowMenuProps } from '@/ui/lists/RowMenu'
import ConversationActions, { type ConversationActionsProps } from './ConversationActions'

export default function ConversationMenu(props: RowMenuProps & ConversationActionsProps) {
  const { conversation, contact, name, ...menu } = props
  return (
    <RowMenu {...menu}>
      <ConversationActions conversation={conversation} contact={contact} name={name} />
    </RowMenu>
  )
}
