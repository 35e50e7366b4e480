import { NotesPage } from '@/features/notes/page/NotesPage'

export default function Notes() {
  return <NotesPage />
}
