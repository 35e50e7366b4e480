import type { Editor } from '@tiptap/react'
import { Code, Link, List, ListOrdered } from 'lucide-react'
import { FormatButtons } from '@/ui/editor/FormatButton'
import { type Format, marks } from '@/ui/editor/formats'

/**
 * Lists and code take whole paragraphs. In a message a new line is only a break in one, so the line
 * with the caret first becomes a paragraph of its own.
 */
const inOwnParagraph = (editor: Editor) =>
  editor
    .chain()
    .focus()
    .command(({ tr }) => {
      const { $from, $to } = tr.selection
      if (!$from.sameParent($to) || $from.parent.type.name !== 'paragraph') return true
      const breaks: number[] = []
      $from.parent.forEach((node, offset) => {
        if (node.type.name === 'hardBreak') breaks.push($from.start() + offset)
      })
      const before = breaks.findLast(position => position < $from.pos)
      const after = breaks.find(position => position >= $to.pos)
      // From the end, so that the first place still holds.
      for (const position of [after, before]) {
        if (position !== undefined) tr.delete(position, position + 1).split(position)
      }
      return true
    })

const blocks: readonly Format[] = [
  ['Numbered list', 'orderedList', ListOrdered, editor => inOwnParagraph(editor).toggleOrderedList().run()],
  ['Bulleted list', 'bulletList', List, editor => inOwnParagraph(editor).toggleBulletList().run()],
  ['Code block', 'codeBlock', Code, editor => inOwnParagraph(editor).toggleCodeBlock().run()],
]

/** The formats of a message. Where the caret stands in no link, a dialog asks for the address. */
export default function FormattingBar({ editor, onLink }: { editor: Editor; onLink(): void }) {
  function toggleLink() {
    if (editor.isActive('link')) editor.chain().focus().extendMarkRange('link').unsetLink().run()
    else onLink()
  }
  return (
    <div role="toolbar" aria-label="Formatting" className="flex flex-wrap gap-0.5 pb-1">
      <FormatButtons editor={editor} formats={[...marks, ['Link', 'link', Link, toggleLink], ...blocks]} />
    </div>
  )
}
