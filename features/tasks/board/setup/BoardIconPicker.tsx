import { ImageUp, LoaderCircle, X } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { useFileChooser } from '@/ui/controls/useFileChooser'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'
import { WorkspaceIcon } from '../../WorkspaceIcon'

const IconGrid = lazy(() => import('./IconGrid'))

interface BoardIconPickerProps {
  /** See `WorkspaceIcon`. */
  value: string | null
  /** The board's. */
  name: string
  /** A picture that is chosen but not uploaded yet. */
  previewUrl?: string | null
  disabled?: boolean
  busy?: boolean
  onPick(icon: string | null): void
  onFile(picture: File): void
}

export function BoardIconPicker(props: BoardIconPickerProps) {
  const { value, name, previewUrl, disabled = false, busy = false, onPick, onFile } = props
  const [isOpen, setOpen] = useState(false)
  const chooser = useFileChooser({
    accept: 'image/*',
    multiple: false,
    onChoose: ([picture]) => picture && onFile(picture),
  })
  const isIdle = !disabled && !busy
  return (
    <div className="flex items-center gap-2">
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger asChild>
          <Button
            type="button"
            variant="outline"
            size="icon"
            disabled={disabled}
            aria-label="Choose board icon"
            title="Choose board icon"
          >
            {busy ? (
              <LoaderCircle className="animate-spin" />
            ) : previewUrl ? (
              <img src={previewUrl} alt="" className="size-5 rounded-sm object-cover" />
            ) : (
              <WorkspaceIcon icon={value} name={name} className="size-5" />
            )}
          </Button>
        </PopoverTrigger>
        <PopoverContent align="start" className="w-80 p-2">
          <Suspense fallback={<div className="h-56" />}>
            <IconGrid
              value={value}
              onPick={icon => {
                setOpen(false)
                onPick(icon)
              }}
            />
          </Suspense>
        </PopoverContent>
      </Popover>
      {chooser.field}
      <Button type="button" variant="outline" size="sm" disabled={!isIdle} onClick={chooser.open}>
        <ImageUp />
        Upload image
      </Button>
      {(value || previewUrl) && (
        <IconButton label="Remove board icon" disabled={!isIdle} onClick={() => onPick(null)}>
          <X />
        </IconButton>
      )}
    </div>
  )
}
