import { beforeEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, heldAnswers, refuse } from '@/test/wire'
import { useNoteAttachmentUploads } from './useNoteAttachmentUploads'

const toasts = vi.hoisted(() => [] as string[])
vi.mock('sonner', () => ({ toast: { error: (text: string) => toasts.push(text) } }))

const LIMIT = 25 * 1024 * 1024
const uploadOf = (answer: unknown) => {
  const wire = fakeWire({ 'POST /api/media/upload': answer })
  replaceTransport(wire.adapter)
  return wire
}
const stored = ({ data }: { data: FormData }) => {
  const { name, size, type } = data.get('file') as File
  return { url: `/api/media/${name}`, name, size, type }
}
/** A file that only says how large it is. */
function file(name: string, size = 1): File {
  return Object.defineProperty(new File([], name), 'size', { value: size })
}
const numbered = (count: number) => Array.from({ length: count }, (_, index) => file(`${index}`))

beforeEach(() => {
  toasts.length = 0
  uploadOf(stored)
})

it.each<[string, File[][], number, string[]]>([
  ['ten of twelve', [numbered(12)], 10, ['You can attach up to 10 files']],
  ['none beyond ten', [numbered(10), [file('x')]], 10, ['You can attach up to 10 files']],
  ['one of the largest size', [[file('x', LIMIT)]], 1, []],
  ['none above it', [[file('x', LIMIT + 1)]], 0, ['Each file must be 25 MB or smaller']],
  [
    'a file once',
    [
      [file('x'), file('x')],
      [file('x'), file('x', 2)],
    ],
    2,
    Array(2).fill('That file is already attached'),
  ],
  [
    'what it can, and says each reason once',
    [[file('a'), file('a'), file('b', LIMIT + 1), file('c', LIMIT + 1), ...numbered(12)]],
    10,
    ['You can attach up to 10 files', 'Each file must be 25 MB or smaller', 'That file is already attached'],
  ],
])('takes %s', async (_, additions, count, refusals) => {
  const { result, act } = await renderHook(() => useNoteAttachmentUploads())
  for (const files of additions) await act(() => result.current.addFiles(files))
  expect(result.current.items).toHaveLength(count)
  expect(toasts).toEqual(refusals)
})

it('keeps a failed file in the list, and out of the note', async () => {
  uploadOf((config: { data: FormData }) =>
    (config.data.get('file') as File).name === '1' ? refuse(415, { detail: 'Unreadable' }) : stored(config),
  )
  const { result, act } = await renderHook(() => useNoteAttachmentUploads())
  await act(() => result.current.addFiles(numbered(10)))
  await expect.poll(() => result.current.isUploading).toBe(false)
  expect(result.current.items[1]).toMatchObject({ status: 'error', error: 'Unreadable' })
  expect(result.current.attachments.map(({ name }) => name).join('')).toBe('023456789')
  await act(() => result.current.addFiles([file('x')]))
  expect(result.current.items).toHaveLength(10)
})

it('ends the uploads of removed files and of a list that is gone', async () => {
  const held = heldAnswers()
  uploadOf(held.hold)
  const { result, act, unmount } = await renderHook(() => useNoteAttachmentUploads())
  await act(() => result.current.addFiles(numbered(3)))
  const requests = await held.waiting(3)
  const ended = () => requests.map(({ config }) => config.signal?.aborted)
  await act(() => result.current.remove(result.current.items[0]!.localId))
  expect(ended()).toEqual([true, false, false])
  await act(() => requests[0]?.answer(refuse(500)))
  expect(result.current.items.map(({ name, status }) => `${name} ${status}`)).toEqual([
    '1 uploading',
    '2 uploading',
  ])
  await unmount()
  expect(ended()).toEqual([true, true, true])
})
