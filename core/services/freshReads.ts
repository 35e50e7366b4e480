/**
 * For a list that is read while it is also being changed: an answer under way may be older than
 * the change, and would hide it. Then the list is read once more, and only the last answer counts.
 *
 *     const reads = freshReads()
 *     const boards = await reads.read(boardsClient.list, isCurrent)
 *     // after each change that the service took
 *     reads.outdate()
 */
export function freshReads() {
  let isOutdated = false
  return {
    outdate(): void {
      isOutdated = true
    },
    async read<T>(ask: () => Promise<T>, isCurrent: () => boolean): Promise<T> {
      let answer: T
      do {
        isOutdated = false
        answer = await ask()
      } while (isOutdated && isCurrent())
      return answer
    },
  }
}
