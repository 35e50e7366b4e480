import { beforeEach, expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { type PhoneLine, usePhoneStore } from '@/features/lines/ownLinesStore'
import { fakeWire, heldAnswers, refuse } from '@/test/wire'
import { useMmsAttachments } from './useMmsAttachments'

const shown = vi.hoisted(() => [] as string[])
vi.mock('sonner', () => ({ toast: { error: (text: string) => shown.push(text) } }))

const OWN = '12025550101'
const file = (name: string, bytes = 1, type = 'image/png') =>
  new File([new Uint8Array(bytes)], name, { type })
const upload = { url: 'https://files.example/a.png', contentType: 'image/png' }

beforeEach(() => {
  shown.length = 0
  const lines = [OWN, '12025550102'].map(number => ({ number, provider: 'telnyx' }))
  usePhoneStore.setState({
    phoneNumbers: [...lines, { number: '12025550103', provider: 'sinch' }] as PhoneLine[],
  })
  replaceTransport(fakeWire({ 'POST /mms-attachment': upload }).adapter)
})

it('uploads ten of eleven pictures', async () => {
  const { result, act } = await renderHook(() => useMmsAttachments(OWN))
  await act(() => result.current.addFiles(Array.from({ length: 11 }, (_, index) => file(`${index}.png`))))
  expect(result.current.readyMedia).toHaveLength(10)
  expect(shown).toEqual(['An MMS can carry at most 10 attachments'])
})

it('holds a second set against what the first one still uploads', async () => {
  const { result, act } = await renderHook(() => useMmsAttachments(OWN))
  const big = (name: string) => file(name, 5 * 1024 * 1024, 'video/mp4')
  await act(() =>
    Promise.all([
      result.current.addFiles([big('a'), big('b')]),
      result.current.addFiles([big('c'), file('d')]),
    ]),
  )
  expect(result.current.attachments.map(({ fileName }) => fileName)).toEqual(['a', 'c'])
  expect(shown.toSorted()).toEqual([
    'b would push the message over the 10.0 MB MMS limit',
    'd would push the message over the 10.0 MB MMS limit',
  ])
})

it('keeps a failed upload in the list without sending it', async () => {
  replaceTransport(fakeWire({ 'POST /mms-attachment': refuse(415, { detail: 'Unreadable' }) }).adapter)
  const { result, act } = await renderHook(() => useMmsAttachments(OWN))
  await act(() => result.current.addFiles([file('a.png')]))
  expect(result.current.attachments).toMatchObject([{ error: 'Unreadable', uploading: false }])
  expect(result.current.readyMedia).toEqual([])
  expect(shown).toEqual(['a.png: Unreadable'])
})

it('takes no files on a line without MMS', async () => {
  const { result, act } = await renderHook(() => useMmsAttachments('12025550103'))
  await act(() => result.current.addFiles([file('a.png')]))
  expect(result.current).toMatchObject({ isSupported: false, attachments: [] })
  expect(shown).toEqual(['Attachments are only supported on Telnyx numbers'])
})

it('ends the adding when the line changes', async () => {
  const { hold, waiting } = heldAnswers()
  const wire = fakeWire({ 'POST /mms-attachment': hold })
  replaceTransport(wire.adapter)
  const { result, act, rerender } = await renderHook((own?: string) => useMmsAttachments(own ?? OWN))
  const adding = result.current.addFiles([file('a.png'), file('b.png')])
  const [first] = await waiting(1)
  await rerender('12025550102')
  await act(async () => {
    first!.answer(upload)
    await adding
  })
  expect(result.current.attachments).toEqual([])
  expect(wire.sent).toHaveLength(1)
})

it('has the files of a pair of numbers again when the composer returns to it', async () => {
  const { result, act, rerender } = await renderHook((peer?: string) =>
    useMmsAttachments(OWN, peer ?? '12025550199'),
  )
  await act(() => result.current.addFiles([file('a.png')]))
  await rerender('12025550198')
  expect(result.current.attachments).toEqual([])
  await rerender('12025550199')
  expect(result.current.readyMedia).toEqual([{ ...upload, size: 1 }])
})
