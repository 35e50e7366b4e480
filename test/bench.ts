import { expect, test } from 'vitest'

declare module 'vitest' {
  interface TaskMeta {
    figure?: number
    bound?: number
  }
}

/**
 * A line of `npm run bench`. The figure is a count (renders, requests, rows in the document) or a
 * ratio of two things measured in one run, never a bare time: it has to mean the same on any machine.
 */
export function bench(name: string, bound: number, measure: () => number | Promise<number>): void {
  test(name, { timeout: 120_000 }, async ({ task }) => {
    const figure = await measure()
    Object.assign(task.meta, { figure, bound })
    expect(figure).toBeLessThanOrEqual(bound)
  })
}

type Work = () => unknown

/** How many times as long the work takes as the other one: the quickest of several turns each. */
export async function timesAsLong(work: Work, other: Work, turns = 9): Promise<number> {
  const quickest = { work: Number.POSITIVE_INFINITY, other: Number.POSITIVE_INFINITY }
  for (let turn = 0; turn < turns; turn++) {
    quickest.work = Math.min(quickest.work, await time(work))
    quickest.other = Math.min(quickest.other, await time(other))
  }
  return quickest.work / quickest.other
}

async function time(work: Work): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}
