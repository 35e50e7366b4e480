import { Folder } from 'lucide-react'
import { useRef } from 'react'
import { Input } from '@/ui/controls/Input'

interface FolderNameEditorProps {
  name?: string
  onSubmit(name: string): void
  onCancel(): void
}

/** Names a folder in the toolbar. A blank or unchanged name changes nothing. */
export function FolderNameEditor({ name = '', onSubmit, onCancel }: FolderNameEditorProps) {
  // Enter takes the field away, and that counts as leaving it.
  const isDone = useRef(false)
  function end(text: string) {
    if (isDone.current) return
    isDone.current = true
    const typed = text.trim()
    if (typed && typed !== name) onSubmit(typed)
    else onCancel()
  }
  return (
    <span className="no-drag flex h-7 shrink-0 items-center gap-1.5 pl-2">
      <Folder aria-hidden className="size-4 text-muted-foreground" />
      <Input
        autoFocus
        aria-label="Folder name"
        placeholder="Folder name"
        defaultValue={name}
        onFocus={event => event.target.select()}
        onBlur={({ target }) =>
          // The menu that led here takes the focus for a moment when it has faded.
          setTimeout(() => {
            if (document.activeElement !== target) end(target.value)
          })
        }
        onKeyDown={event => {
          if (event.nativeEvent.isComposing) return
          if (event.key === 'Enter') end(event.currentTarget.value)
          if (event.key === 'Escape') end('')
        }}
        className="h-7 w-36"
      />
    </span>
  )
}
