import { toast } from 'sonner'
import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { formatAttachmentSize } from '@/ui/media/files'
import { useEmailComposeAttachments } from './useEmailComposeAttachments'

const MB = 1024 * 1024

function fileOf(name: string, size: number) {
  const file = new File([], name)
  Object.defineProperty(file, 'size', { value: size })
  return file
}

it('leaves out files that are too large, and keeps the others for another mailbox', async () => {
  const refused = vi.spyOn(toast, 'error')
  const { result, rerender, act } = await renderHook(
    (props?: { mailbox: string | null }) => useEmailComposeAttachments(props?.mailbox),
    { initialProps: { mailbox: null as string | null } },
  )
  const names = () => result.current.attachments.map(one => one.filename)
  const files = [fileOf('a.txt', 1), fileOf('b.txt', 25 * MB + 1), fileOf('c.txt', 25 * MB)]

  await act(() => result.current.addFiles(files))
  expect(names()).toEqual([])
  await rerender({ mailbox: 'sales' })
  await act(() => result.current.addFiles(files))
  expect(names()).toEqual(['a.txt', 'c.txt'])
  expect(refused.mock.calls.flat()).toEqual(['Select a mailbox first', 'b.txt exceeds 25 MB limit'])

  await rerender({ mailbox: 'support' })
  expect(names()).toEqual(['a.txt', 'c.txt'])
})

it.each([
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [MB, '1.0 MB'],
])('%i bytes are %s', (bytes, text) => expect(formatAttachmentSize(bytes)).toBe(text))
