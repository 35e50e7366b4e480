import { notifierSocket } from '@/core/sockets'
import { NOTE_EVENTS, type NoteRemoteEvent } from './noteRecords'
import { useNotesStore } from './notesStore'

/** Shows what colleagues write, change and delete. */
export function followNotes(): () => void {
  const stops = NOTE_EVENTS.map(name =>
    notifierSocket.on<NoteRemoteEvent>(name, event => useNotesStore.getState().applyRemoteEvent(event)),
  )
  return () => {
    for (const stop of stops) stop()
  }
}
