import { Camera, LoaderCircle } from 'lucide-react'
import { toast } from 'sonner'
import type { AvatarSize } from '@/ui/Avatar'
import { useFileChooser } from '@/ui/controls/useFileChooser'
import type { Room } from '../chatRecords'
import { RoomAvatar } from '../RoomAvatar'

/** Bytes. */
const LARGEST_IMAGE = 5 * 1024 * 1024

interface RoomAvatarPickerProps {
  room: Room
  size?: AvatarSize
  /** The picture is on its way. */
  busy?: boolean
  disabled?: boolean
  onPick(file: File): void
}

/** The picture of a channel, and the way to another one. */
export function RoomAvatarPicker({
  room,
  size = 'xl',
  busy = false,
  disabled,
  onPick,
}: RoomAvatarPickerProps) {
  function take([file]: File[]) {
    if (!file) return
    if (!file.type.startsWith('image/')) toast.error('Choose an image file (PNG, JPG, WebP or GIF)')
    else if (file.size > LARGEST_IMAGE) toast.error('The image must be 5 MB or smaller')
    else onPick(file)
  }

  const chooser = useFileChooser({
    accept: 'image/png,image/jpeg,image/webp,image/gif',
    multiple: false,
    onChoose: take,
  })
  const Overlay = busy ? LoaderCircle : Camera
  return (
    <>
      {chooser.field}
      <button
        type="button"
        aria-label={room.avatar ? 'Change channel image' : 'Add channel image'}
        title={room.avatar ? 'Change image' : 'Add image'}
        aria-busy={busy}
        disabled={disabled || busy}
        onClick={chooser.open}
        className="group/picture relative inline-flex shrink-0 rounded-full outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        <RoomAvatar room={room} size={size} />
        <span
          className={`absolute inset-0 flex items-center justify-center rounded-full bg-black/45 text-white ${busy ? '' : 'opacity-0 transition-opacity group-hover/picture:opacity-100 group-focus-visible/picture:opacity-100'}`}
        >
          <Overlay className={busy ? 'size-1/3 animate-spin' : 'size-1/3'} />
        </span>
      </button>
    </>
  )
}
