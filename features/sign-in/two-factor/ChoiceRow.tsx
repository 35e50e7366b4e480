import { ChevronRight, LoaderCircle, type LucideIcon } from 'lucide-react'
import { NATIVE_LIST_ROW_CLASS } from '@/ui/native'

interface ChoiceRowProps {
  icon: LucideIcon
  label: string
  hint?: string | null
  isBusy?: boolean
  /** The first of a list takes the keyboard from the button that opened it. */
  isFirst?: boolean
  onChoose(): void
}

const takeFocus = (row: HTMLElement | null) => row?.focus()

/** One way to get a code. */
export function ChoiceRow({ icon: Icon, label, hint, isBusy = false, isFirst, onChoose }: ChoiceRowProps) {
  const End = isBusy ? LoaderCircle : ChevronRight
  return (
    <button
      ref={isFirst ? takeFocus : undefined}
      type="button"
      disabled={isBusy}
      onClick={onChoose}
      className={`${NATIVE_LIST_ROW_CLASS} py-2 first:rounded-t-lg last:rounded-b-lg hover:bg-foreground/4 disabled:opacity-50`}
    >
      <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0 flex-1">
        <span className="block text-ui font-medium">{label}</span>
        {hint && <span className="block text-2xs wrap-anywhere text-muted-foreground">{hint}</span>}
      </span>
      <End aria-hidden className={`size-4 shrink-0 text-muted-foreground ${isBusy ? 'animate-spin' : ''}`} />
    </button>
  )
}
