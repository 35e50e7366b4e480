import { cn } from '@/core/cn'

const keys = [
  ['1', ''],
  ['2', 'ABC'],
  ['3', 'DEF'],
  ['4', 'GHI'],
  ['5', 'JKL'],
  ['6', 'MNO'],
  ['7', 'PQRS'],
  ['8', 'TUV'],
  ['9', 'WXYZ'],
  ['*', ''],
  ['0', '+'],
  ['#', ''],
] as const

interface PhoneKeysProps {
  onPress(key: string): void
  /** The look of each key. */
  className: string
}

/** The twelve keys of a telephone, for a grid of three columns. */
export function PhoneKeys({ onPress, className }: PhoneKeysProps) {
  return keys.map(([key, letters]) => (
    <button
      key={key}
      type="button"
      aria-label={key}
      onClick={() => onPress(key)}
      className={cn(
        'flex flex-col items-center justify-center text-lg/5 font-medium outline-none focus-visible:ring-[3px]',
        className,
      )}
    >
      {key}
      {letters && (
        <span className="text-[9px]/3 font-semibold tracking-widest text-muted-foreground">{letters}</span>
      )}
    </button>
  ))
}
