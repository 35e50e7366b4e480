import { Placeholder } from '@tiptap/extensions'
import { type Editor, EditorContent, useEditor, useEditorState } from '@tiptap/react'
import StarterKit from '@tiptap/starter-kit'
import { Link } from 'lucide-react'
import { type Ref, useImperativeHandle, useState } from 'react'
import { cn } from '@/core/cn'
import { FormatButton, FormatButtons } from '@/ui/editor/FormatButton'
import { lists, marks } from '@/ui/editor/formats'
import { LinkPanel } from '@/ui/editor/LinkPanel'
import { lateEditor } from '@/ui/editor/lateEditor'
import '@/ui/editor/richText.css'
import { htmlOf, useShownHtml } from '@/ui/editor/useShownHtml'

export interface VisualEditorHandle {
  /** Writes where the caret is. */
  insert(text: string): void
}

interface VisualEditorProps {
  ref?: Ref<VisualEditorHandle>
  content: string
  onChange(html: string): void
  placeholder: string
  disabled: boolean
}

const kit = StarterKit.configure({
  heading: { levels: [1, 2, 3] },
  blockquote: false,
  code: false,
  codeBlock: false,
  horizontalRule: false,
  strike: false,
  // Showing a text must not change it.
  trailingNode: false,
  link: {
    openOnClick: false,
    HTMLAttributes: { rel: 'noopener noreferrer', target: '_blank' },
  },
})

const formats = [...marks, ...lists('Bulleted list')]

/** Writes the text, lists and links of a mail. */
export default function VisualEditor({ ref, content, onChange, placeholder, disabled }: VisualEditorProps) {
  const editor = useEditor({
    ...lateEditor,
    extensions: [kit, Placeholder.configure({ placeholder, showOnlyWhenEditable: false })],
    content,
    editable: !disabled,
    editorProps: {
      attributes: {
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': 'Email body',
        class: 'rich-text min-h-60 px-3 py-2 outline-none',
      },
    },
    onUpdate: ({ editor }) => onChange(htmlOf(editor)),
  })
  useShownHtml(editor, content)
  useImperativeHandle(ref, () => ({ insert: text => editor?.chain().focus().insertContent(text).run() }), [
    editor,
  ])
  return (
    <>
      {editor && <FormatBar editor={editor} disabled={disabled} />}
      <EditorContent editor={editor} className={cn('max-h-90 overflow-y-auto', disabled && 'opacity-60')} />
    </>
  )
}

function FormatBar({ editor, disabled }: { editor: Editor; disabled: boolean }) {
  return (
    <fieldset
      aria-label="Formatting"
      disabled={disabled}
      className="flex flex-wrap gap-0.5 border-b border-border px-1.5 py-1"
    >
      <FormatButtons editor={editor} formats={formats} />
      <LinkButton editor={editor} />
    </fieldset>
  )
}

function LinkButton({ editor }: { editor: Editor }) {
  const isActive = useEditorState({ editor, selector: ({ editor }) => editor.isActive('link') })
  const [isOpen, setOpen] = useState(false)

  function link(href: string) {
    const change = editor.chain().focus().extendMarkRange('link')
    if (href) change.setLink({ href }).run()
    else change.unsetLink().run()
    setOpen(false)
  }
  return (
    <LinkPanel
      open={isOpen}
      label="Link URL"
      address={editor.getAttributes('link').href ?? 'https://'}
      action="OK"
      onSubmit={link}
      onClose={() => setOpen(false)}
    >
      <FormatButton label="Link" Icon={Link} isActive={isActive} onClick={() => setOpen(true)} />
    </LinkPanel>
  )
}
