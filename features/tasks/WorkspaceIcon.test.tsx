import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { WorkspaceIcon } from './WorkspaceIcon'

it.each([
  ['lucide:folder-kanban', 'lucide-folder-kanban'],
  ['lucide:arrow-down-0-1', 'lucide-arrow-down01'],
])('draws %s', async (icon, drawing) => {
  const { container } = await render(<WorkspaceIcon icon={icon} name="Sales" />)
  await expect.poll(() => container.querySelector('svg')?.classList.toString()).toContain(drawing)
})

it.each(['lucide:no-such-icon', 'lucide:constructor', null])('shows the initial for %s', async icon => {
  const { container } = await render(<WorkspaceIcon icon={icon} name="Sales" />)
  await expect.poll(() => container.textContent).toBe('S')
})
