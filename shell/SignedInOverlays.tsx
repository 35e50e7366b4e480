import { GlobalNewEventDialog } from '@/features/calendar/GlobalNewEventDialog'
import { GlobalContactView } from '@/features/contacts/GlobalContactView'
import { NoteDialog } from '@/features/notes/NoteDialog'
import { LinePickerDialog } from '@/features/sms/LinePickerDialog'
import { NewContactDialog } from '@/features/sms/NewContactDialog'
import { NewConversationDialog } from '@/features/sms/NewConversationDialog'
import { RecordingDialog } from '@/features/sms/RecordingDialog'
import { ShareConversationItemDialog } from '@/features/sms/ShareConversationItemDialog'
import { TaskDetailPanel } from '@/features/tasks/panel/TaskDetailPanel'

/** Dialogs and panels that any signed-in screen opens over itself. */
export function SignedInOverlays() {
  return (
    <>
      <GlobalContactView />
      <GlobalNewEventDialog />
      <LinePickerDialog />
      <NewConversationDialog />
      <NewContactDialog />
      <NoteDialog />
      <RecordingDialog />
      <ShareConversationItemDialog />
      <TaskDetailPanel />
    </>
  )
}
