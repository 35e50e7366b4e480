import type { PinFolder, Toolbar, UserPin } from '@/features/pins/pinsClient'

/** What one chip of the toolbar stands for. */
export type ToolbarItem = { key: string; pin: UserPin } | { key: string; folder: PinFolder; pins: UserPin[] }

const byPosition = (one: UserPin, other: UserPin) => one.position - other.position

/** Companies, folders, then the other pins that lie in no folder. A company never shows inside one. */
export function toolbarItems({ pins, folders }: Toolbar): ToolbarItem[] {
  const sorted = pins.toSorted(byPosition)
  const filed = new Set(folders.flatMap(({ pinIds }) => pinIds))
  const toItem = (pin: UserPin) => ({ key: `p${pin.id}`, pin })
  return [
    ...sorted.filter(({ type }) => type === 'company').map(toItem),
    ...folders.map(folder => ({
      key: `f${folder.id}`,
      folder,
      pins: sorted.filter(({ id, type }) => type !== 'company' && folder.pinIds.includes(id)),
    })),
    ...sorted.filter(({ id, type }) => type !== 'company' && !filed.has(id)).map(toItem),
  ]
}

export const pinsOf = (item: ToolbarItem) => ('pin' in item ? [item.pin] : item.pins)

const GAP = 4
/** The button at the end. */
const BUTTON = 28

/** How many chips of these widths have room; the others go into a menu of their own. */
export function countFitting(widths: readonly number[], toolbarWidth: number, editorWidth = 0): number {
  const room = toolbarWidth - (editorWidth && editorWidth + GAP) - BUTTON - GAP
  const all = widths.reduce((sum, width) => sum + width + GAP, -GAP)
  if (all <= room) return widths.length
  let used = BUTTON
  const end = widths.findIndex(width => {
    used += width + GAP
    return used > room
  })
  return end < 0 ? widths.length : end
}

interface Place {
  pin?: UserPin
  folder?: PinFolder
}

/** Which chip may be dropped on which: a pin also into a folder, else only on its own kind. */
export function takes(target: Place, held: Place): boolean {
  if (held.folder) return target.folder !== undefined
  const isCompany = held.pin?.type === 'company'
  if (target.folder) return !isCompany
  return (target.pin?.type === 'company') === isCompany
}
