import { type Editor, useEditorState } from '@tiptap/react'
import { ChevronDown, Code, Link, ListChecks } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { FormatButton, FormatButtons } from '@/ui/editor/FormatButton'
import { type Format, lists, marks } from '@/ui/editor/formats'
import { LinkPanel } from '@/ui/editor/LinkPanel'
import { ButtonMenu, DropdownMenuItem } from '@/ui/overlays/DropdownMenu'

/** By the level of a heading; 0 is plain text. */
const TEXT_STYLE_LABELS = ['Text', 'H1', 'H2', 'H3'] as const

const blocks: readonly Format[] = [
  ...lists('Bullet list'),
  ['Checklist', 'taskList', ListChecks, editor => editor.chain().focus().toggleTaskList().run()],
  ['Code block', 'codeBlock', Code, editor => editor.chain().focus().toggleCodeBlock().run()],
]

const levelOf = (editor: Editor) => [1, 2, 3].find(level => editor.isActive('heading', { level })) ?? 0

export function TaskEditorToolbar({ editor, end }: { editor: Editor; end?: ReactNode }) {
  return (
    <div
      role="toolbar"
      aria-label="Formatting"
      className="flex flex-wrap items-center gap-0.5 border-b border-transparent px-1.5 py-1 group-focus-within/editor:border-border group-hover/editor:border-border"
    >
      <TextStyleMenu editor={editor} />
      <Divider />
      <FormatButtons editor={editor} formats={marks} />
      <LinkButton editor={editor} />
      <Divider />
      <FormatButtons editor={editor} formats={blocks} />
      {end && <div className="ml-auto">{end}</div>}
    </div>
  )
}

const Divider = () => <span className="mx-1 h-4 w-px bg-border" />

function TextStyleMenu({ editor }: { editor: Editor }) {
  const level = useEditorState({ editor, selector: ({ editor }) => levelOf(editor) })
  function choose(chosen: number) {
    const change = editor.chain().focus()
    if (chosen === 0) change.setParagraph().run()
    else change.setHeading({ level: chosen as 1 | 2 | 3 }).run()
  }
  return (
    <ButtonMenu
      // The chosen style goes on in the text, not at the button.
      onCloseAutoFocus={event => event.preventDefault()}
      trigger={
        <Button
          type="button"
          variant="ghost"
          size="sm"
          aria-label="Text style"
          title="Text style"
          className="h-7 gap-1 text-xs text-muted-foreground"
        >
          {TEXT_STYLE_LABELS[level]}
          <ChevronDown className="size-3" />
        </Button>
      }
    >
      {TEXT_STYLE_LABELS.map((label, index) => (
        <DropdownMenuItem
          key={label}
          onSelect={() => choose(index)}
          className={cn(index === level && 'bg-accent')}
        >
          {label}
        </DropdownMenuItem>
      ))}
    </ButtonMenu>
  )
}

function LinkButton({ editor }: { editor: Editor }) {
  const isActive = useEditorState({ editor, selector: ({ editor }) => editor.isActive('link') })
  const [isOpen, setOpen] = useState(false)

  function add(href: string) {
    if (href) editor.chain().focus().setLink({ href }).run()
    setOpen(false)
  }
  return (
    <LinkPanel open={isOpen} label="Address" action="Add" onSubmit={add} onClose={() => setOpen(false)}>
      <FormatButton
        label="Link"
        Icon={Link}
        isActive={isActive}
        onClick={() =>
          isActive ? editor.chain().focus().extendMarkRange('link').unsetLink().run() : setOpen(true)
        }
      />
    </LinkPanel>
  )
}
