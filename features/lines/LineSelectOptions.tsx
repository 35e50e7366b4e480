import { digitsOf, formatPhoneNumber } from '@/core/text/phoneText'
import { SelectGroup, SelectItem, SelectLabel } from '@/ui/controls/Select'
import type { PhoneLine } from './ownLinesStore'

/** The own lines in a select, by company. */
export function LineSelectOptions({ lines }: { lines: readonly PhoneLine[] }) {
  return [...Map.groupBy(lines, line => line.company)].map(([company, group]) => (
    <SelectGroup key={company}>
      <SelectLabel>{company}</SelectLabel>
      {group.map(line => {
        const label = lineOptionLabel(line)
        const number = formatPhoneNumber(line.number)
        return (
          <SelectItem key={line.id} value={String(line.id)}>
            {label || number}
            {label && <span className="text-muted-foreground tabular-nums">{number}</span>}
          </SelectItem>
        )
      })}
    </SelectGroup>
  ))
}

/** What the line is called; "" when that only repeats its number. */
export function lineOptionLabel({ label, name, number }: PhoneLine): string {
  const text = label || name
  return digitsOf(text) === digitsOf(number) ? '' : text
}
