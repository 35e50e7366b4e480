import { Search, X } from 'lucide-react'
import { type ComponentProps, useRef } from 'react'
import { cn } from '@/core/cn'
import { NATIVE_SEARCH_CLASS } from '../native'
import { IconButton } from './IconButton'
import { Input } from './Input'

interface SearchFieldProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  'aria-label': string
  value: string
  onChange(text: string): void
  /** Places the field and gives it its width. */
  className?: string
}

/** The search above a list, with a button that empties it. */
export function SearchField({ value, onChange, className, ...props }: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  return (
    <div className={cn('relative', className)}>
      <Search className="pointer-events-none absolute top-1.5 left-2 size-4 text-muted-foreground" />
      <Input
        autoComplete="off"
        {...props}
        ref={field}
        value={value}
        onChange={event => onChange(event.target.value)}
        className={NATIVE_SEARCH_CLASS}
      />
      {value !== '' && (
        <IconButton
          label="Clear search"
          onClick={() => {
            onChange('')
            field.current!.focus()
          }}
          className="absolute top-1 right-1 size-5 [&_svg]:size-3.5"
        >
          <X />
        </IconButton>
      )}
    </div>
  )
}
