import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual'
import { Fragment, type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { cn } from '@/core/cn'
import { moveFocus } from '@/ui/lists/moveFocus'
import { NATIVE_TH_CLASS } from '@/ui/native'

type Columns = readonly (readonly [head: string, width: string])[]

interface BoardTableProps<Line> {
  label: string
  lines: readonly Line[]
  /** What the drawn line carries in `data-line`. */
  keyOf(line: Line): string
  /** About. */
  lineHeight: number
  /** A table with these columns; null stands for a plain list, where there is no room. */
  columns: Columns | null
  /** What scrolls the table, among other things. */
  scroller: HTMLElement
  children(line: Line, tabIndex: 0 | -1): ReactNode
}

/**
 * Draws the lines in sight. It is one stop of the Tab key: the arrow keys move between the lines,
 * and Tab goes on to the buttons of the one in focus.
 */
export function BoardTable<Line>(props: BoardTableProps<Line>) {
  // The other layout has lines of another height.
  return <Lines key={props.columns ? 'table' : 'list'} {...props} />
}

function Lines<Line>({
  label,
  lines,
  keyOf,
  lineHeight,
  columns,
  scroller,
  children,
}: BoardTableProps<Line>) {
  const card = useRef<HTMLDivElement>(null)
  const [focused, setFocused] = useState<string>()
  const tabStop = Math.max(
    0,
    lines.findIndex(line => keyOf(line) === focused),
  )
  const virtual = useVirtualizer({
    count: lines.length,
    getScrollElement: () => scroller,
    estimateSize: () => lineHeight,
    scrollMargin: useOffset(card, scroller),
    overscan: 6,
    // The line in focus stays, with its menu, wherever the list is scrolled to.
    rangeExtractor: range =>
      [...new Set([tabStop, ...defaultRangeExtractor(range)])].toSorted((a, b) => a - b),
  })

  const drawn = virtual.getVirtualItems().map(({ index }) => index)
  const gapBetween = (before = -1, after = lines.length) => (
    <Gap height={(after - before - 1) * lineHeight} columns={columns?.length} />
  )
  const content = (
    <>
      {drawn.map((index, place) => {
        const line = lines[index]!
        return (
          <Fragment key={keyOf(line)}>
            {gapBetween(drawn[place - 1], index)}
            {children(line, index === tabStop ? 0 : -1)}
          </Fragment>
        )
      })}
      {gapBetween(drawn.at(-1))}
    </>
  )
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys move between the lines
    <div
      ref={card}
      className={cardClass}
      onKeyDown={event => moveFocus(event, '[data-line]')}
      onFocus={({ target }) => {
        // The entries of a line's menu are elsewhere on the page.
        const line = target.closest<HTMLElement>('[data-line]')
        if (line) setFocused(line.dataset.line)
      }}
    >
      {columns ? (
        <table aria-label={label} className="w-full table-fixed border-separate border-spacing-0">
          <thead className="text-left text-2xs text-muted-foreground">
            <tr>
              {columns.map(([head, width]) => (
                <th
                  key={head}
                  scope="col"
                  className={cn(NATIVE_TH_CLASS, 'border-b border-border first:pl-4', width)}
                >
                  {head === 'Actions' ? <span className="sr-only">{head}</span> : head}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>{content}</tbody>
        </table>
      ) : (
        <ul aria-label={label}>{content}</ul>
      )}
    </div>
  )
}

/** Stands for lines that are out of sight. */
function Gap({ height, columns }: { height: number; columns: number | undefined }) {
  if (height === 0) return null
  if (!columns) return <li aria-hidden style={{ height }} />
  return (
    <tr aria-hidden>
      <td colSpan={columns} className="p-0" style={{ height }} />
    </tr>
  )
}

/** How far below the start of what scrolls an element stands, also when what is above it grows. */
function useOffset(element: RefObject<HTMLElement | null>, scroller: HTMLElement): number {
  const [offset, setOffset] = useState(0)
  useLayoutEffect(() => {
    const content = scroller.firstElementChild!
    const measure = () =>
      setOffset(element.current!.getBoundingClientRect().top - content.getBoundingClientRect().top)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(content)
    return () => observer.disconnect()
  }, [element, scroller])
  return offset
}

/** Around the lines, and around what stands in their place. */
export const cardClass = 'overflow-hidden rounded-xl bg-card shadow-card ring-1 ring-border'

/** For the lines. */
export const lineClass =
  'outline-none hover:bg-foreground/4 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset'
