import type { Editor } from '@tiptap/react'
import { Bold, Italic, List, ListOrdered, type LucideIcon, Underline } from 'lucide-react'

/** `name` is what the editor calls it. */
export type Format = [label: string, name: string, Icon: LucideIcon, toggle: (editor: Editor) => void]

export const marks: readonly Format[] = [
  ['Bold', 'bold', Bold, editor => editor.chain().focus().toggleBold().run()],
  ['Italic', 'italic', Italic, editor => editor.chain().focus().toggleItalic().run()],
  ['Underline', 'underline', Underline, editor => editor.chain().focus().toggleUnderline().run()],
]

export const lists = (bulletLabel: string): readonly Format[] => [
  [bulletLabel, 'bulletList', List, editor => editor.chain().focus().toggleBulletList().run()],
  ['Numbered list', 'orderedList', ListOrdered, editor => editor.chain().focus().toggleOrderedList().run()],
]
