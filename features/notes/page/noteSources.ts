import {
  CircleCheckBig,
  type LucideIcon,
  MessageCircle,
  MessagesSquare,
  Phone,
  StickyNote,
  UserRound,
} from 'lucide-react'
import type { Contact } from '@/features/contacts/contactRecords'
import type { Note } from '../noteRecords'

interface NoteSource {
  word: string
  Icon: LucideIcon
  /** What the thing itself is called, where that is known. */
  name?: string
  canOpen: boolean
}

const kinds: Partial<Record<string, Pick<NoteSource, 'word' | 'Icon'>>> = {
  contact: { word: 'Contact', Icon: UserRound },
  conversation_item: { word: 'Call / SMS', Icon: Phone },
  conversation: { word: 'Conversation', Icon: MessagesSquare },
  chat_message: { word: 'Chat message', Icon: MessageCircle },
  task: { word: 'Task', Icon: CircleCheckBig },
  general: { word: 'General', Icon: StickyNote },
}

/** What a note hangs on. */
export function noteSourceOf(
  { refType }: Pick<Note, 'refType'>,
  contact: Contact | undefined,
  canOpenTasks: boolean,
): NoteSource {
  const kind = kinds[refType]
  if (!kind) return { word: 'Note', Icon: StickyNote, canOpen: false }
  const canOpen =
    refType === 'contact' ? contact !== undefined : refType === 'task' ? canOpenTasks : refType !== 'general'
  return { ...kind, name: refType === 'contact' ? contact?.name : undefined, canOpen }
}
