import { File, Headphones, Video } from 'lucide-react'
import { useState } from 'react'
import { openAttachment } from '../../attachmentFiles'
import { type GalleryItem, getAttachmentKind } from '../../attachments'
import type { MessageAttachment } from '../../chatRecords'
import { AttachmentGroupViewer } from './AttachmentGroupViewer'
import { Picture } from './Picture'

interface ReplyAttachmentThumbProps {
  attachment: MessageAttachment
  senderName: string
}

/** A quoted message's picture or file, as small as the quote. */
export function ReplyAttachmentThumb({ attachment, senderName }: ReplyAttachmentThumbProps) {
  const { url, name, captions, thumbnailUrl, type } = attachment
  const kind = getAttachmentKind(name)
  const [isOpen, setOpen] = useState(false)
  const Icon = kind === 'video' ? Video : kind === 'audio' ? Headphones : File
  const item: GalleryItem = { url, name, caption: captions, kind, senderName }
  return (
    <>
      <button
        type="button"
        aria-label={`Open ${name}`}
        title={name}
        onClick={event => {
          event.stopPropagation()
          if (['image', 'pdf', 'docx'].includes(kind)) setOpen(true)
          else openAttachment(attachment)
        }}
        className="flex size-8 shrink-0 items-center justify-center overflow-hidden rounded bg-foreground/8 text-muted-foreground outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        <Picture
          url={thumbnailUrl ?? (kind === 'image' ? url : null)}
          alt=""
          className="size-full object-cover"
        >
          <Icon className="size-4" />
        </Picture>
      </button>
      {isOpen && (
        <AttachmentGroupViewer
          items={[item]}
          onClose={() => setOpen(false)}
          // A GIF belongs to the service that it comes from.
          isDownloadable={type !== 'provider-gif'}
        />
      )}
    </>
  )
}
