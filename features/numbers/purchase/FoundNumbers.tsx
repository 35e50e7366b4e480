import { useState } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { Checkbox } from '@/ui/controls/Checkbox'
import { moveFocus } from '@/ui/lists/moveFocus'
import {
  NATIVE_BUTTON_CLASS,
  NATIVE_TABLE_HEADER_CLASS,
  NATIVE_TD_CLASS,
  NATIVE_TH_CLASS,
  NativeCheckmark,
  nativeRowClass,
} from '@/ui/native'
import type { AvailablePhoneNumber } from './purchaseClient'
import { capitalized, featureLabel } from './searchOptions'

interface FoundNumbersProps {
  numbers: readonly AvailablePhoneNumber[]
  selected: ReadonlySet<string>
  onSelect(selected: ReadonlySet<string>): void
  singleSelect: boolean
  /** Gives every row a button. */
  onPick?(number: AvailablePhoneNumber): void
  actionLabel: string
}

/** What can be bought. A click anywhere in a row ticks it. */
export function FoundNumbers(props: FoundNumbersProps) {
  const { numbers, selected, onSelect, singleSelect, onPick, actionLabel } = props
  const selectedCount = numbers.filter(({ phoneNumber }) => selected.has(phoneNumber)).length
  const areAllSelected = selectedCount === numbers.length
  // Tab comes to one row; from there the arrow keys lead to the others.
  const [focused, setFocused] = useState<string>()
  const tabStop = numbers.find(({ phoneNumber }) => phoneNumber === focused) ?? numbers[0]

  function toggle(number: string) {
    const next = new Set(singleSelect ? [] : selected)
    if (selected.has(number)) next.delete(number)
    else next.add(number)
    onSelect(next)
  }

  return (
    <table
      // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its rows are chosen
      role="grid"
      aria-label="Numbers found"
      aria-multiselectable={!singleSelect}
      onKeyDown={event => moveFocus(event, 'tbody tr')}
      className="w-full min-w-160 border-separate border-spacing-0"
    >
      <thead className={NATIVE_TABLE_HEADER_CLASS}>
        <tr>
          <th className="w-10 pl-3">
            {!singleSelect && (
              <Checkbox
                aria-label="Select all numbers"
                checked={areAllSelected || (selectedCount > 0 && 'indeterminate')}
                onCheckedChange={() =>
                  onSelect(new Set(areAllSelected ? [] : numbers.map(({ phoneNumber }) => phoneNumber)))
                }
              />
            )}
          </th>
          {['Number', 'Type', 'Location', 'Features'].map(head => (
            <th key={head} className={NATIVE_TH_CLASS}>
              {head}
            </th>
          ))}
          {onPick && <th aria-label={actionLabel} />}
        </tr>
      </thead>
      <tbody>
        {numbers.map((number, index) => {
          const { phoneNumber, phoneNumberType } = number
          const isSelected = selected.has(phoneNumber)
          return (
            <tr
              key={phoneNumber}
              tabIndex={number === tabStop ? 0 : -1}
              onFocus={() => setFocused(phoneNumber)}
              aria-selected={isSelected}
              onClick={() => toggle(phoneNumber)}
              onKeyDown={event => {
                if ((event.key !== 'Enter' && event.key !== ' ') || event.target !== event.currentTarget)
                  return
                event.preventDefault()
                toggle(phoneNumber)
              }}
              className={cn(
                'outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset',
                isSelected ? 'bg-accent' : nativeRowClass(index),
              )}
            >
              <td className="pl-3">
                <span className="flex">
                  <NativeCheckmark checked={isSelected} />
                </span>
              </td>
              <td className={`${NATIVE_TD_CLASS} font-medium whitespace-nowrap tabular-nums`}>
                {formatFoundNumber(phoneNumber)}
              </td>
              <td className={NATIVE_TD_CLASS}>{capitalized(phoneNumberType)}</td>
              <td className={NATIVE_TD_CLASS}>{placeOf(number)}</td>
              <td className={NATIVE_TD_CLASS}>
                <Features features={number.features} />
              </td>
              {onPick && (
                <td className={`${NATIVE_TD_CLASS} text-right`}>
                  <Button
                    variant="outline"
                    className={NATIVE_BUTTON_CLASS}
                    onClick={event => {
                      event.stopPropagation()
                      onPick(number)
                    }}
                  >
                    {actionLabel}
                  </Button>
                </td>
              )}
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}

/** American numbers are grouped; the others stay as the provider writes them. */
export function formatFoundNumber(number: string): string {
  return number.length === 12 ? number.replace(/^\+1(.{3})(.{3})(.{4})$/, '+1 $1 $2 $3') : number
}

export function placeOf({ locality, state, countryCode }: AvailablePhoneNumber): string {
  const city = locality.toLowerCase().replace(/(^|[\s-])\S/g, letter => letter.toUpperCase())
  return [city, state, countryCode].filter(Boolean).join(', ')
}

const SHOWN_FEATURES = 4
/** Every number has them. */
const taken = ['hd_voice', 'emergency']

function Features({ features }: { features: readonly string[] }) {
  const labels = features.filter(feature => !taken.includes(feature)).map(featureLabel)
  const hidden = labels.length - SHOWN_FEATURES
  return (
    <span className="inline-flex gap-1" title={labels.join(', ')}>
      {labels.slice(0, SHOWN_FEATURES).map(label => (
        <span key={label} className="rounded-full bg-foreground/6 px-2 text-2xs/5 whitespace-nowrap">
          {label}
        </span>
      ))}
      {hidden > 0 && <span className="text-2xs/5 text-muted-foreground">+{hidden}</span>}
    </span>
  )
}
