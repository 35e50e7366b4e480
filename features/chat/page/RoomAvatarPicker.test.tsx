import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Toaster } from '@/ui/overlays/Toaster'
import { room } from './chatScreen.fixture'
import { RoomAvatarPicker } from './RoomAvatarPicker'

const MEGABYTE = 1024 * 1024

it.each([
  ['plan.pdf', 'application/pdf', 1, 'Choose an image file (PNG, JPG, WebP or GIF)'],
  ['large.png', 'image/png', 6 * MEGABYTE, 'The image must be 5 MB or smaller'],
  ['small.png', 'image/png', 5 * MEGABYTE, null],
])('takes or refuses %s (%s, %i bytes)', async (name, type, size, refusal) => {
  const onPick = vi.fn()
  await render(
    <>
      <Toaster />
      <RoomAvatarPicker room={room('public', 'sales')} onPick={onPick} />
    </>,
  )
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  const chosen = new DataTransfer()
  chosen.items.add(new File([new Uint8Array(size)], name, { type }))
  input.files = chosen.files
  input.dispatchEvent(new Event('change', { bubbles: true }))
  if (refusal) await expect.element(page.getByText(refusal)).toBeVisible()
  expect(onPick).toHaveBeenCalledTimes(refusal ? 0 : 1)
})
