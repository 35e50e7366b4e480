import { Paperclip, Smile } from 'lucide-react'
import {
  type ComponentProps,
  type ReactNode,
  type RefObject,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { cn } from '@/core/cn'
import { takeEnter } from '@/core/takeEnter'
import { typeInto } from '@/core/typeInto'
import { MmsAttachmentBar } from '@/features/contacts/MmsAttachmentBar'
import { FileButton } from '@/ui/FileButton'
import { IconButton } from '@/ui/IconButton'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/Popover'
import { SendButton } from '@/ui/SendButton'
import { MentionTextarea } from './MentionTextarea'
import type { useMessageDraft } from './messageDrafts'
import { MMS_ALLOWED_MIME_TYPES, MMS_MAX_FILES } from './mmsRules'

interface MessageFrameProps {
  draft: ReturnType<typeof useMessageDraft>
  /** False while there is nobody to write to. */
  isReady?: boolean
  onSend(): void
  /** The text box, with what sends its text and takes pasted files. */
  field(
    props: Pick<ComponentProps<'textarea'>, 'disabled' | 'onKeyDown' | 'onPaste' | 'className'>,
  ): ReactNode
  /** The buttons between files and "Send". */
  children?: ReactNode
}

/** A text box with files, by button, drop or paste. */
export function MessageFrame({ draft, isReady = true, onSend, field, children }: MessageFrameProps) {
  const { files } = draft
  const [isDropTarget, setDropTarget] = useState(false)
  const takesFiles = files.isSupported && isReady

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: files can also be chosen with the paperclip
    <div
      className={cn('flex flex-col gap-2', !isReady && 'opacity-60')}
      onDragOver={event => {
        if (!event.dataTransfer.types.includes('Files')) return
        event.preventDefault()
        setDropTarget(takesFiles)
      }}
      onDragLeave={event => {
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setDropTarget(false)
      }}
      onDrop={event => {
        if (event.dataTransfer.files.length === 0) return
        event.preventDefault()
        setDropTarget(false)
        if (takesFiles) void files.addFiles(event.dataTransfer.files)
      }}
    >
      <MmsAttachmentBar attachments={files.attachments} onRemove={files.remove} />
      <div
        className={cn(
          'flex items-end gap-0.5 rounded-xl bg-card py-1 pr-1.5 pl-1 shadow-card ring-1 ring-border dark:ring-foreground/14',
          isDropTarget && 'ring-2 ring-primary',
        )}
      >
        {field({
          disabled: !isReady,
          onKeyDown(event) {
            if (!event.shiftKey && takeEnter(event)) onSend()
          },
          onPaste(event) {
            if (!takesFiles || event.clipboardData.files.length === 0) return
            event.preventDefault()
            void files.addFiles(event.clipboardData.files)
          },
          className:
            'max-h-40 min-h-8 flex-1 resize-none overflow-x-hidden border-0 bg-transparent px-2.5 py-1.5 text-sm shadow-none focus-visible:ring-0 disabled:opacity-100 dark:bg-transparent placeholder:whitespace-nowrap',
        })}
        <div className="flex h-8 items-center gap-0.5">
          {files.isSupported && (
            <FileButton
              label="Attach file"
              title="Attach a photo or video (MMS)"
              accept={MMS_ALLOWED_MIME_TYPES.join(',')}
              disabled={!isReady || files.attachments.length >= MMS_MAX_FILES}
              onChoose={files.addFiles}
            >
              <Paperclip />
            </FileButton>
          )}
          {children}
          <SendButton
            label="Send"
            className="ml-1"
            isSending={draft.isSending}
            disabled={!isReady || draft.isEmpty || draft.isSending || files.isUploading}
            onClick={onSend}
          />
        </div>
      </div>
    </div>
  )
}

interface MessageBoxProps extends Omit<MessageFrameProps, 'field'> {
  box: RefObject<HTMLTextAreaElement | null>
}

/** The text, its files and what helps to write it. */
export function MessageBox({ box, children, ...props }: MessageBoxProps) {
  const { draft, isReady = true } = props
  useCaret(box, draft)
  return (
    <MessageFrame
      {...props}
      field={field => (
        <MentionTextarea
          ref={box}
          rows={1}
          aria-label="Message"
          placeholder="Write a message...."
          value={draft.text}
          onChange={draft.setText}
          {...field}
        />
      )}
    >
      {children}
      <EmojiButton disabled={!isReady} box={box} />
    </MessageFrame>
  )
}

/** Who comes back to a text goes on where the caret was. */
function useCaret(box: RefObject<HTMLTextAreaElement | null>, draft: MessageBoxProps['draft']): void {
  const restore = useEffectEvent(() => box.current?.setSelectionRange(draft.caret, draft.caret))
  const keep = useEffectEvent((caret: number) => draft.keepCaret(caret))
  useLayoutEffect(() => {
    const text = box.current
    restore()
    return () => keep(text?.selectionStart ?? 0)
  }, [box])
}

const QUICK_EMOJI = [
  '😀',
  '😊',
  '👍',
  '❤️',
  '😂',
  '🎉',
  '🔥',
  '✨',
  '👋',
  '🙏',
  '💯',
  '😎',
  '🤔',
  '👀',
  '💪',
  '⭐',
]

interface InsertButtonProps {
  disabled: boolean
  box: RefObject<HTMLTextAreaElement | null>
}

function EmojiButton({ disabled, box }: InsertButtonProps) {
  return (
    <InsertPanel label="Emoji" icon={<Smile />} disabled={disabled} box={box}>
      {insert => (
        <>
          <div className="px-1 pb-1 text-2xs font-medium text-muted-foreground">Emoji</div>
          <div className="grid grid-cols-8">
            {QUICK_EMOJI.map(emoji => (
              <button
                key={emoji}
                type="button"
                onClick={() => insert(emoji)}
                className="flex size-8 items-center justify-center rounded text-lg outline-none hover:bg-accent focus-visible:ring-[3px] focus-visible:ring-ring/50"
              >
                {emoji}
              </button>
            ))}
          </div>
        </>
      )}
    </InsertPanel>
  )
}

interface InsertPanelProps extends InsertButtonProps {
  label: string
  icon: ReactNode
  children(insert: (text: string) => void): ReactNode
}

/** A small panel whose choice is written at the caret. */
export function InsertPanel({ label, icon, disabled, box, children }: InsertPanelProps) {
  const [isOpen, setOpen] = useState(false)
  const inserted = useRef(false)

  function insert(text: string) {
    inserted.current = true
    if (box.current) typeInto(box.current, text)
    setOpen(false)
  }

  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger asChild>
        <IconButton label={label} disabled={disabled}>
          {icon}
        </IconButton>
      </PopoverTrigger>
      <PopoverContent
        align="end"
        sideOffset={8}
        className="w-auto p-2"
        onCloseAutoFocus={event => {
          // The caret stays behind what was written.
          if (inserted.current) event.preventDefault()
          inserted.current = false
        }}
      >
        {children(insert)}
      </PopoverContent>
    </Popover>
  )
}
