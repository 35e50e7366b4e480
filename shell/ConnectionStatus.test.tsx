import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { ConnectionStatus } from './ConnectionStatus'

const reloadPage = vi.hoisted(() => vi.fn())
vi.mock('@/core/window/leavePage', async load => ({ ...(await load<object>()), reloadPage }))

it('reloads nothing by what is typed after a look at it', async () => {
  await render(<ConnectionStatus />)
  await page.getByRole('button', { name: /System status/ }).click()
  const refresh = page.getByRole('button', { name: 'Refresh App' })
  await expect.element(refresh).toBeVisible()
  await userEvent.keyboard(' and so on')
  expect(reloadPage).not.toHaveBeenCalled()
  await userEvent.keyboard('{Tab}{Enter}')
  expect(reloadPage).toHaveBeenCalledOnce()
})
