import { cn } from '@/core/cn'

/** Three dots that bounce one after another. */
export function TypingDots({ className }: { className?: string }) {
  return (
    <span aria-hidden data-slot="typing-dots" className={cn('inline-flex shrink-0 gap-[3px]', className)}>
      {[0, 150, 300].map(delay => (
        <i
          key={delay}
          className="size-1 animate-bounce rounded-full bg-current"
          style={{ animationDelay: `${delay}ms` }}
        />
      ))}
    </span>
  )
}
