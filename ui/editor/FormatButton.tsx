import { type Editor, useEditorState } from '@tiptap/react'
import type { LucideIcon } from 'lucide-react'
import { cn } from '@/core/cn'
import { IconButton } from '../controls/IconButton'
import type { Format } from './formats'

interface FormatButtonProps {
  label: string
  Icon: LucideIcon
  isActive: boolean
  onClick(): void
}

/** Turns a format on and off; pressed while the caret stands in it. */
export const FormatButton = ({ label, Icon, isActive, onClick }: FormatButtonProps) => (
  <IconButton
    label={label}
    aria-pressed={isActive}
    // The text keeps its focus, and a phone its keyboard.
    onMouseDown={event => event.preventDefault()}
    onClick={onClick}
    className={cn('rounded-md', isActive && 'bg-accent text-link hover:text-link')}
  >
    <Icon />
  </IconButton>
)

/** One for each format. */
export function FormatButtons({ editor, formats }: { editor: Editor; formats: readonly Format[] }) {
  const active = useEditorState({
    editor,
    selector: ({ editor }) => formats.map(([, name]) => name).filter(name => editor.isActive(name)),
  })
  return formats.map(([label, name, Icon, toggle]) => (
    <FormatButton
      key={name}
      label={label}
      Icon={Icon}
      isActive={active.includes(name)}
      onClick={() => toggle(editor)}
    />
  ))
}
