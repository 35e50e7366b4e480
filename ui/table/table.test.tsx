import { beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { DisplayMenu } from './DisplayMenu'
import { TableHeader } from './TableHeader'
import { TableRow } from './TableRow'
import { type Column, useTableColumns } from './useTableColumns'

interface Line {
  name: string
  extension: string
  calls: number
}

const lines: Line[] = [
  { name: 'Cara', extension: '1001', calls: 2 },
  { name: 'Ann', extension: '205', calls: 30 },
  { name: 'Bo', extension: '', calls: 4 },
]

const text = (id: keyof Line, more?: Partial<Column<Line>>): Column<Line> => ({
  id,
  header: id,
  width: 200,
  minWidth: 80,
  sortKey: line => line[id],
  cell: line => line[id],
  ...more,
})

const columns = [
  {
    id: 'place',
    header: '#',
    width: 48,
    isFixed: true,
    isKept: true,
    cell: (_: Line, place: number) => place,
  },
  text('name', { isKept: true }),
  text('extension', { isOptional: true }),
  text('calls', { isOptional: true, isNumeric: true }),
]

function Lines() {
  const table = useTableColumns(columns)
  return (
    // biome-ignore lint/a11y/useSemanticElements: as the screens that show such tables
    <div role="grid" style={{ width: 648 }}>
      <DisplayMenu table={table} />
      <TableHeader table={table} />
      {table.sorted(lines).map(({ row, position }, index) => (
        <TableRow
          key={row.name}
          table={table}
          row={row}
          position={position}
          index={index}
          isTabStop={false}
        />
      ))}
    </div>
  )
}

const headers = () =>
  page
    .getByRole('columnheader')
    .elements()
    .map(header => header.textContent)
const column = (place: number) =>
  page
    .getByRole('row')
    .elements()
    .slice(1)
    .map(row => row.children[place]!.textContent)
const header = (name: string) => page.getByRole('button', { name, exact: true })

/** Inside a frame, as tests run, the browser drags nothing by itself. */
function drag(name: string, target: string) {
  const dataTransfer = new DataTransfer()
  const send = (type: string, to: string) =>
    header(to)
      .element()
      .dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }))
  send('dragstart', name)
  if (!send('dragover', target)) send('drop', target)
}

beforeEach(() => render(<Lines />))

it.each([
  [
    'name',
    [
      ['Ann', 'Bo', 'Cara'],
      ['Cara', 'Bo', 'Ann'],
      ['Cara', 'Ann', 'Bo'],
    ],
  ],
  // By their value, not digit by digit.
  [
    'extension',
    [
      ['Bo', 'Ann', 'Cara'],
      ['Cara', 'Ann', 'Bo'],
      ['Cara', 'Ann', 'Bo'],
    ],
  ],
  [
    'calls',
    [
      ['Ann', 'Bo', 'Cara'],
      ['Cara', 'Bo', 'Ann'],
      ['Cara', 'Ann', 'Bo'],
    ],
  ],
])('sorts by %s one way, the other way, and no more', async (name, orders) => {
  for (const order of orders) {
    await header(name).click()
    await expect.poll(() => column(1)).toEqual(order)
  }
  expect(column(0)).toEqual(['1', '2', '3'])
})

it('moves columns among their like, and hides them', async () => {
  drag('extension', 'name')
  expect(headers()).toEqual(['#', 'name', 'extension', 'calls'])
  drag('calls', 'extension')
  await expect.poll(headers).toEqual(['#', 'name', 'calls', 'extension'])
  await header('calls').click()
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}')
  await expect.poll(headers).toEqual(['#', 'name', 'extension', 'calls'])

  await header('Display').click()
  await page.getByRole('menuitemcheckbox', { name: 'extension' }).click()
  await page.getByRole('menuitemcheckbox', { name: 'calls' }).click()
  await userEvent.keyboard('{Escape}')
  await expect.poll(headers).toEqual(['#', 'name'])
})

it('gives a column the width that its edge is dragged to, however little room is left for the others', async () => {
  const widths = () =>
    page
      .getByRole('columnheader')
      .elements()
      .map(cell => Math.round(cell.getBoundingClientRect().width))
  const edge = page.getByRole('separator', { name: 'Width of extension' }).element()
  const { x, y } = edge.getBoundingClientRect()
  const point = (type: string, by: number) =>
    edge.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX: x + by, clientY: y }))
  edge.setPointerCapture = () => {}
  point('pointerdown', 0)
  point('pointermove', 60)
  await expect.poll(widths).toEqual([48, 200, 260, 140])
  point('pointermove', 500)
  await expect.poll(widths).toEqual([48, 200, 700, 80])
  point('pointermove', -500)
  await expect.poll(widths).toEqual([48, 200, 80, 320])
})
