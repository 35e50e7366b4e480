/**
 * For questions whose answers overtake each other: only that to the newest counts.
 *
 *     const isNewest = reads.begin()
 *     const tasks = await tasksClient.list()
 *     if (isNewest()) set({ tasks })
 */
export function newestOnly() {
  let newest = 0
  return {
    begin(): () => boolean {
      const mine = ++newest
      return () => mine === newest
    },
    /** What is still on its way no longer counts. */
    drop(): void {
      newest++
    },
  }
}
