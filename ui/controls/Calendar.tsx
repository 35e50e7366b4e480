import {
  type ChevronProps,
  type DayButtonProps,
  DayPicker,
  type DayPickerProps,
  type UI,
} from '@daypicker/react'
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { cn } from '@/core/cn'
import { Button, type ButtonVariants, buttonVariants } from './Button'

type CalendarProps = DayPickerProps & {
  /** The look of the previous and next buttons. */
  buttonVariant?: ButtonVariants['variant']
}

/** A month in which the user picks days. */
export function Calendar({
  className,
  classNames,
  showOutsideDays = true,
  captionLayout = 'label',
  buttonVariant = 'ghost',
  formatters,
  components,
  ...props
}: CalendarProps) {
  return (
    <DayPicker
      data-slot="calendar"
      showOutsideDays={showOutsideDays}
      captionLayout={captionLayout}
      className={cn(
        'w-fit bg-background p-3 [--cell-size:2rem]',
        '[[data-slot=card-content]_&]:bg-transparent [[data-slot=popover-content]_&]:bg-transparent',
        className,
      )}
      classNames={{ ...classNames, ...partClasses(captionLayout, buttonVariant, classNames) }}
      formatters={{ formatMonthDropdown: monthName, ...formatters }}
      components={{ Chevron, DayButton, ...components }}
      {...props}
    />
  )
}

function partClasses(
  captionLayout: CalendarProps['captionLayout'],
  buttonVariant: CalendarProps['buttonVariant'],
  own: CalendarProps['classNames'],
) {
  const navButton = buttonVariants({
    variant: buttonVariant,
    className: 'size-(--cell-size) p-0 select-none rtl:[&_svg]:rotate-180',
  })
  const kit = {
    months: 'relative flex flex-col gap-4 md:flex-row',
    month: 'flex w-full flex-col gap-3',
    nav: 'absolute inset-x-0 top-0 flex items-center justify-between',
    button_previous: navButton,
    button_next: navButton,
    month_caption: 'flex h-(--cell-size) items-center justify-center px-(--cell-size)',
    dropdowns: 'flex h-(--cell-size) items-center justify-center gap-1.5 text-sm font-medium',
    dropdown_root:
      'relative rounded-md border border-input has-focus:border-ring has-focus:ring-[3px] has-focus:ring-ring/50',
    dropdown: 'absolute inset-0 opacity-0',
    caption_label:
      captionLayout === 'label'
        ? 'text-sm font-medium select-none'
        : 'flex h-8 items-center gap-1 pr-1 pl-2 text-sm font-medium select-none [&>svg]:size-3.5 [&>svg]:text-muted-foreground',
    month_grid: 'w-full border-collapse',
    weekdays: 'flex',
    weekday: 'flex-1 text-[0.8rem] font-normal text-muted-foreground select-none',
    week: 'mt-2 flex w-full',
    week_number_header: 'w-(--cell-size) select-none',
    week_number:
      'flex w-(--cell-size) items-center justify-center text-[0.8rem] font-normal text-muted-foreground select-none',
    day: 'relative aspect-square size-full p-0 text-center select-none [&:first-child[data-selected=true]_button]:rounded-l-md [&:last-child[data-selected=true]_button]:rounded-r-md',
    today: 'rounded-md bg-accent text-accent-foreground data-[selected=true]:rounded-none',
    outside: 'text-muted-foreground',
    disabled: 'text-muted-foreground opacity-50',
    hidden: 'invisible',
  } satisfies Partial<Record<`${UI}` | 'today' | 'outside' | 'disabled' | 'hidden', string>>
  return Object.fromEntries(
    Object.entries(kit).map(([part, classes]) => [part, cn(classes, own?.[part as UI])]),
  )
}

function monthName(month: Date): string {
  return month.toLocaleString(undefined, { month: 'short' })
}

const chevrons = { left: ChevronLeft, right: ChevronRight, down: ChevronDown, up: ChevronDown }

function Chevron({ orientation = 'right', className }: ChevronProps) {
  const Icon = chevrons[orientation]
  return <Icon className={cn('size-4', className)} />
}

function DayButton({ day, modifiers, className, ...props }: DayButtonProps) {
  const button = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (modifiers.focused) button.current?.focus()
  }, [modifiers.focused])
  const { selected, range_start, range_middle, range_end } = modifiers
  return (
    <Button
      ref={button}
      variant="ghost"
      size="icon"
      data-day={day.date.toLocaleDateString()}
      data-selected-single={selected && !range_start && !range_middle && !range_end}
      data-range-start={range_start}
      data-range-middle={range_middle}
      data-range-end={range_end}
      className={cn(
        'relative flex aspect-square h-auto w-full min-w-(--cell-size) flex-col gap-1 leading-none font-normal focus-visible:z-10 disabled:opacity-100',
        'data-[selected-single=true]:bg-primary data-[selected-single=true]:text-primary-foreground',
        'data-[range-middle=true]:rounded-none data-[range-middle=true]:bg-accent data-[range-middle=true]:text-accent-foreground',
        'data-[range-start=true]:rounded-r-none data-[range-start=true]:bg-primary data-[range-start=true]:text-primary-foreground',
        'data-[range-end=true]:rounded-l-none data-[range-end=true]:bg-primary data-[range-end=true]:text-primary-foreground',
        '[&>span]:text-xs [&>span]:opacity-70',
        className,
      )}
      {...props}
    />
  )
}
