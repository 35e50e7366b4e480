/** Where a dragged task lands. A place is named by the sibling above it, never by a number. */

/** A row of the task tree, as it stands on screen. */
export interface ListRow {
  id: string
  parentId: string | null
  depth: number
}

export interface DropProjection {
  depth: number
  parentId: string | null
  /** The sibling above; null puts it first. */
  afterId: string | null
}

/**
 * Where a row of the tree would land that is held over another one and has been moved sideways.
 * The subtasks of the dragged task are not among the rows: it can never land below itself.
 */
export function projectDrop(
  rows: readonly ListRow[],
  activeId: string,
  overId: string,
  offsetX: number,
  indent: number,
): DropProjection | null {
  const from = rows.findIndex(({ id }) => id === activeId)
  const to = rows.findIndex(({ id }) => id === overId)
  const active = rows[from]
  if (!active || to < 0) return null
  const others = rows.toSpliced(from, 1)
  const above = others[to - 1]
  const below = others[to]
  const wanted = active.depth + Math.round(offsetX / indent)
  const deepest = above ? above.depth + 1 : 0
  const depth = Math.min(Math.max(wanted, below?.depth ?? 0), deepest)

  const before = others.slice(0, to)
  const parent = before.findLast(row => row.depth < depth)
  // Only what follows the parent belongs to it.
  const family = before.slice(parent ? before.indexOf(parent) + 1 : 0)
  return {
    depth,
    parentId: parent?.id ?? null,
    afterId: family.findLast(row => row.depth === depth)?.id ?? null,
  }
}

/** Where an item dropped on another one of a flat list goes: from above it lands after that, from below before it. */
export function insertIndexFor(
  others: readonly string[],
  all: readonly string[],
  draggedId: string,
  targetId: string,
): number {
  const index = others.indexOf(targetId)
  if (index < 0) return others.length
  const from = all.indexOf(draggedId)
  return from >= 0 && from < all.indexOf(targetId) ? index + 1 : index
}

/**
 * The task that one is to follow in the order of the whole board, from its place in its column.
 * Neither list has the moved task in it.
 */
export function resolveAfterId(
  all: readonly string[],
  column: readonly string[],
  index: number,
): string | null {
  if (index > 0) return column[index - 1] ?? null
  const [first] = column
  return (first === undefined ? all.at(-1) : all[all.indexOf(first) - 1]) ?? null
}
