import { type Editor, useEditorState } from '@tiptap/react'
import {
  Bold,
  ChevronDown,
  Code,
  Italic,
  Link,
  List,
  ListChecks,
  ListOrdered,
  type LucideIcon,
  Underline,
} from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { cn } from '@/core/cn'
import { takeEnter } from '@/core/takeEnter'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/controls/Input'
import { FormatButton } from '@/ui/editor/FormatButton'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'
import { Popover, PopoverAnchor, PopoverContent } from '@/ui/overlays/Popover'

/** By the level of a heading; 0 is plain text. */
const TEXT_STYLE_LABELS = ['Text', 'H1', 'H2', 'H3'] as const

type Format = [label: string, name: string, Icon: LucideIcon, toggle: (editor: Editor) => void]

const marks: readonly Format[] = [
  ['Bold', 'bold', Bold, editor => editor.chain().focus().toggleBold().run()],
  ['Italic', 'italic', Italic, editor => editor.chain().focus().toggleItalic().run()],
  ['Underline', 'underline', Underline, editor => editor.chain().focus().toggleUnderline().run()],
]
const blocks: readonly Format[] = [
  ['Bullet list', 'bulletList', List, editor => editor.chain().focus().toggleBulletList().run()],
  ['Numbered list', 'orderedList', ListOrdered, editor => editor.chain().focus().toggleOrderedList().run()],
  ['Checklist', 'taskList', ListChecks, editor => editor.chain().focus().toggleTaskList().run()],
  ['Code block', 'codeBlock', Code, editor => editor.chain().focus().toggleCodeBlock().run()],
]

const levelOf = (editor: Editor) => [1, 2, 3].find(level => editor.isActive('heading', { level })) ?? 0

export function TaskEditorToolbar({ editor, end }: { editor: Editor; end?: ReactNode }) {
  const { active, level } = useEditorState({
    editor,
    selector: ({ editor }) => ({
      active: ['link', ...[...marks, ...blocks].map(([, name]) => name)].filter(name =>
        editor.isActive(name),
      ),
      level: levelOf(editor),
    }),
  })
  const toggles = (formats: readonly Format[]) =>
    formats.map(([label, name, Icon, toggle]) => (
      <FormatButton
        key={name}
        label={label}
        Icon={Icon}
        isActive={active.includes(name)}
        onClick={() => toggle(editor)}
      />
    ))
  return (
    <div
      role="toolbar"
      aria-label="Formatting"
      className="flex flex-wrap items-center gap-0.5 border-b border-transparent px-1.5 py-1 group-focus-within/editor:border-border group-hover/editor:border-border"
    >
      <TextStyleMenu editor={editor} level={level} />
      <Divider />
      {toggles(marks)}
      <LinkButton editor={editor} isActive={active.includes('link')} />
      <Divider />
      {toggles(blocks)}
      {end && <div className="ml-auto">{end}</div>}
    </div>
  )
}

const Divider = () => <span className="mx-1 h-4 w-px bg-border" />

function TextStyleMenu({ editor, level }: { editor: Editor; level: number }) {
  function choose(chosen: number) {
    const change = editor.chain().focus()
    if (chosen === 0) change.setParagraph().run()
    else change.setHeading({ level: chosen as 1 | 2 | 3 }).run()
  }
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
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
      </DropdownMenuTrigger>
      {/* The chosen style goes on in the text, not at the button. */}
      <DropdownMenuContent onCloseAutoFocus={event => event.preventDefault()}>
        {TEXT_STYLE_LABELS.map((label, index) => (
          <DropdownMenuItem
            key={label}
            onSelect={() => choose(index)}
            className={cn(index === level && 'bg-accent')}
          >
            {label}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function LinkButton({ editor, isActive }: { editor: Editor; isActive: boolean }) {
  const [isOpen, setOpen] = useState(false)
  const [address, setAddress] = useState('')

  function add() {
    const href = address.trim()
    if (href) editor.chain().focus().setLink({ href }).run()
    close()
  }
  function close() {
    setOpen(false)
    setAddress('')
  }
  return (
    <Popover open={isOpen} onOpenChange={open => !open && close()}>
      <PopoverAnchor asChild>
        <span className="flex">
          <FormatButton
            label="Link"
            Icon={Link}
            isActive={isActive}
            onClick={() =>
              isActive ? editor.chain().focus().extendMarkRange('link').unsetLink().run() : setOpen(true)
            }
          />
        </span>
      </PopoverAnchor>
      <PopoverContent className="flex gap-2 p-2" onCloseAutoFocus={event => event.preventDefault()}>
        <Input
          autoFocus
          aria-label="Address"
          placeholder="https://…"
          value={address}
          onChange={event => setAddress(event.target.value)}
          onKeyDown={event => takeEnter(event) && add()}
          className="h-8"
        />
        <Button type="button" size="sm" onClick={add}>
          Add
        </Button>
      </PopoverContent>
    </Popover>
  )
}
