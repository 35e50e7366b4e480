import { TypingDots } from '../../TypingDots'
import { useTypingText } from '../../typingText'

/** Says who is writing in the room; the place for it is always there. */
export function TypingLine({ roomId }: { roomId: string }) {
  const text = useTypingText(roomId)
  return (
    <div className="flex h-5 items-center gap-1.5 pl-1 text-2xs text-muted-foreground">
      {text && (
        <>
          <TypingDots className="text-link" />
          {text}
        </>
      )}
    </div>
  )
}
