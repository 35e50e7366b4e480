import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@/ui/controls/Select'
import { NATIVE_FIELD_CLASS } from '@/ui/native'
import type { TenDlcEnumEntry } from './tenDlcClient'

export const FieldError = ({ children }: { children: string }) => (
  <span role="alert" className="text-destructive">
    {children}
  </span>
)

interface EnumSelectProps {
  label: string
  placeholder: string
  options: readonly TenDlcEnumEntry[]
  isLoading: boolean
  isInvalid: boolean
  value: string
  onChange(code: string): void
}

/** A choice among what the provider knows. */
export function EnumSelect(props: EnumSelectProps) {
  const { label, placeholder, options, isLoading, isInvalid, value, onChange } = props
  return (
    <Select value={value} onValueChange={onChange} disabled={isLoading}>
      <SelectTrigger aria-label={label} aria-invalid={isInvalid} className={`${NATIVE_FIELD_CLASS} w-full`}>
        <SelectValue placeholder={isLoading ? 'Loading…' : placeholder} />
      </SelectTrigger>
      <SelectContent>
        {options.map(({ code, displayName }) => (
          <SelectItem key={code} value={code}>
            {displayName || code}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
