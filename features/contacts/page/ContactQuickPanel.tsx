import { useNavigate } from 'react-router'
import { Popover, PopoverAnchor, PopoverContent } from '@/ui/overlays/Popover'
import type { Contact } from '../contactRecords'
import { conversationPath } from '../conversationPath'
import { ContactQuickEdit } from './ContactQuickEdit'
import { ContactQuickMessage } from './ContactQuickMessage'
import type { QuickPanel } from './ContactRow'

export interface OpenQuickPanel {
  panel: QuickPanel
  contact: Contact
  button: HTMLElement
}

interface ContactQuickPanelProps {
  open: OpenQuickPanel | null
  onClose(): void
}

/**
 * What a row opens beside itself. The list has it once: a row may leave the document while
 * somebody types, and must not take the text along.
 */
export function ContactQuickPanel({ open, onClose }: ContactQuickPanelProps) {
  const navigate = useNavigate()

  async function openConversation(contact: Contact) {
    onClose()
    if (!contact.phone) return
    const path = await conversationPath(contact.phone, contact)
    if (path) void navigate(path)
  }

  return (
    <Popover modal open={open !== null} onOpenChange={onClose}>
      <PopoverAnchor virtualRef={{ current: open?.button ?? null }} />
      {open && (
        <PopoverContent
          align="end"
          sideOffset={6}
          aria-label={open.panel === 'edit' ? `Edit ${open.contact.name}` : `Message ${open.contact.name}`}
          onCloseAutoFocus={() => open.button.focus()}
          className={open.panel === 'edit' ? 'w-80 p-0' : 'w-90 p-0'}
        >
          {open.panel === 'edit' ? (
            <ContactQuickEdit contact={open.contact} onDone={onClose} />
          ) : (
            <ContactQuickMessage
              contact={open.contact}
              onSent={onClose}
              onOpenConversation={() => void openConversation(open.contact)}
            />
          )}
        </PopoverContent>
      )}
    </Popover>
  )
}
