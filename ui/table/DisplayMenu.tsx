import { SlidersHorizontal } from 'lucide-react'
import { Button } from '../controls/Button'
import { NATIVE_BUTTON_CLASS } from '../native'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '../overlays/DropdownMenu'
import type { TableColumns } from './useTableColumns'

/** Chooses the columns of a table. */
export function DisplayMenu<Row>({ table }: { table: TableColumns<Row> }) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" className={`${NATIVE_BUTTON_CLASS} px-2.5`}>
          <SlidersHorizontal className="size-3.5" />
          Display
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuLabel>Columns</DropdownMenuLabel>
        {table.optional.map(({ id, header }) => (
          <DropdownMenuCheckboxItem
            key={id}
            checked={!table.isHidden(id)}
            onCheckedChange={() => table.toggle(id)}
            // Several can be chosen in one go.
            onSelect={event => event.preventDefault()}
          >
            {header}
          </DropdownMenuCheckboxItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
