import { expect, it } from 'vitest'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { syncPhoneLines } from './syncPhoneLines'

/** A phone whose service refuses two lines on one key. Lines are called by their accounts. */
function phoneWith(positions: Record<string, number>) {
  const lines = Object.entries(positions).map(([userName, position]) => ({
    '@id': `/api/device_lines/${userName}`,
    userName,
    position,
    label: null as string | null,
  }))
  const edits = lines.map(line => [
    `PATCH ${line['@id']}`,
    ({ data }: { data?: string }) => {
      const patch = JSON.parse(data!)
      expect(lines.filter(({ position }) => position === patch.position)).toEqual([])
      return Object.assign(line, patch)
    },
  ])
  const wire = fakeWire({ 'GET /api/device_lines': { member: lines }, ...Object.fromEntries(edits) })
  replaceTransport(wire.adapter)
  return {
    edits: () => wire.lines().length - 1,
    positions: () => Object.fromEntries(lines.map(({ userName, position }) => [userName, position])),
    labels: () => lines.map(({ label }) => label),
  }
}

const wanted = (positions: Record<string, number>) =>
  Object.entries(positions).map(([userName, position]) => ({
    iri: null,
    extension: '/api/extensions/1',
    userName,
    position,
    label: '',
  }))

it.each([
  ['leaves lines in place', { a: 1, b: 2 }, { a: 1, b: 2 }, 0],
  ['moves a line to a free key', { a: 1, b: 2 }, { a: 1, b: 5 }, 1],
  ['swaps two through a third key', { a: 1, b: 2 }, { a: 2, b: 1 }, 3],
  ['moves two circles', { a: 1, b: 2, c: 3, d: 4 }, { a: 2, b: 1, c: 4, d: 3 }, 6],
  ['passes over a line that the phone has not', { a: 1 }, { a: 2, x: 1 }, 1],
])('%s', async (_, stored, goal, edits) => {
  const phone = phoneWith(stored)
  await syncPhoneLines('/api/devices/1', wanted(goal), 6)
  expect(phone.positions()).toEqual({
    ...stored,
    ...Object.fromEntries(Object.entries(goal).filter(([a]) => a in stored)),
  })
  expect(phone.edits()).toBe(edits)
})

it('sends a line that the form does not know out of the way', async () => {
  const phone = phoneWith({ a: 1, stranger: 2, b: 3 })
  await syncPhoneLines('/api/devices/1', wanted({ a: 2, b: 1 }), 6)
  expect(phone.positions()).toEqual({ a: 2, b: 1, stranger: 4 })
})

it('says so when the phone has no key to move through', async () => {
  phoneWith({ a: 1, b: 2 })
  await expect(syncPhoneLines('/api/devices/1', wanted({ a: 2, b: 1 }), 2)).rejects.toThrow(
    'The phone has no free line key to move through',
  )
})

it('words the keys, and leaves an emptied one to the phone', async () => {
  const phone = phoneWith({ a: 1, b: 2 })
  const [a, b] = wanted({ a: 1, b: 2 })
  await syncPhoneLines(
    '/api/devices/1',
    [
      { ...a!, label: ' Front ' },
      { ...b!, label: ' ' },
    ],
    6,
  )
  expect(phone.labels()).toEqual(['Front', null])
  expect(phone.edits()).toBe(1)
})
