/** Records that are read again and did not change stay the same objects: nothing of them is drawn anew. */
export function sameRecords<T extends { id: unknown }>(told: readonly T[], known: readonly T[]): T[] {
  const before = new Map(known.map(record => [record.id, record]))
  return told.map(record => {
    const same = before.get(record.id)
    return same && JSON.stringify(same) === JSON.stringify(record) ? same : record
  })
}
