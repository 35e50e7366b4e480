import { type Editor, useEditorState } from '@tiptap/react'
import { Bold, Code, Italic, Link, List, ListOrdered, type LucideIcon, Underline } from 'lucide-react'
import { FormatButton } from '@/ui/editor/FormatButton'

const formats: readonly [label: string, name: string, Icon: LucideIcon, toggle: (editor: Editor) => void][] =
  [
    ['Bold', 'bold', Bold, editor => editor.chain().focus().toggleBold().run()],
    ['Italic', 'italic', Italic, editor => editor.chain().focus().toggleItalic().run()],
    ['Underline', 'underline', Underline, editor => editor.chain().focus().toggleUnderline().run()],
    // Where the caret stands in none, a dialog asks for the address.
    ['Link', 'link', Link, editor => editor.chain().focus().extendMarkRange('link').unsetLink().run()],
    ['Numbered list', 'orderedList', ListOrdered, editor => editor.chain().focus().toggleOrderedList().run()],
    ['Bulleted list', 'bulletList', List, editor => editor.chain().focus().toggleBulletList().run()],
    ['Code block', 'codeBlock', Code, editor => editor.chain().focus().toggleCodeBlock().run()],
  ]

/** The formats of a message. */
export default function FormattingBar({ editor, onLink }: { editor: Editor; onLink(): void }) {
  const active = useEditorState({
    editor,
    selector: ({ editor }) => formats.map(([, name]) => name).filter(name => editor.isActive(name)),
  })
  return (
    <div role="toolbar" aria-label="Formatting" className="flex flex-wrap gap-0.5 pb-1">
      {formats.map(([label, name, Icon, toggle]) => {
        const isActive = active.includes(name)
        return (
          <FormatButton
            key={name}
            label={label}
            Icon={Icon}
            isActive={isActive}
            onClick={() => (name === 'link' && !isActive ? onLink() : toggle(editor))}
          />
        )
      })}
    </div>
  )
}
