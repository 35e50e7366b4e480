import { NotesPanel } from '@/features/notes/NotesPanel'

/** The notes of a contact; before it is saved, only a word about them. */
export function NotesSection({ contactId, className }: { contactId?: number; className?: string }) {
  return (
    <NotesPanel
      refType="contact"
      refId={contactId === undefined ? '' : String(contactId)}
      variant="compact"
      className={className}
    />
  )
}
