import type { Socket } from 'node:dgram'
import { expect, it } from 'vitest'
import { bindEvenPortPair } from './ports'

/** Stands for the system, which gives these ports one after the other. */
async function bindFrom(given: number[], taken: number[]) {
  const open = new Set<number>()
  const sockets = await bindEvenPortPair(async asked => {
    const port = asked || given.shift()!
    if (taken.includes(port)) throw new Error('EADDRINUSE')
    open.add(port)
    return { address: () => ({ port }), close: () => open.delete(port) } as unknown as Socket
  })
  return { rtp: sockets.rtp.address().port, rtcp: sockets.rtcp?.address().port, open: [...open] }
}

it.each([
  ['an even port with a free neighbour', [5001, 5004], [], 5004, 5005],
  [
    'the first even port when every neighbour is taken',
    [5001, 5002, 5004, 5006, 1, 3, 5, 7, 9],
    [5003, 5005, 5007],
    5002,
    undefined,
  ],
  ['the last odd port when there is no other', [1, 3, 5, 7, 9, 11, 13, 15, 17], [], 17, undefined],
])('takes %s and leaves no other open', async (_, given, taken, rtp, rtcp) => {
  expect(await bindFrom(given, taken)).toEqual({ rtp, rtcp, open: [rtp, rtcp].filter(Boolean) })
})
