import { MemoryRouter, useLocation } from 'react-router'
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { AppPageFrame } from './AppPageFrame'

/** As the settings show them: one page visible, the others kept. */
function Pages() {
  const { pathname } = useLocation()
  return ['/settings/email-accounts', '/settings/email-templates', '/settings/apps/email'].map(path => (
    <div key={path} hidden={path !== pathname}>
      <AppPageFrame appId="email">
        <p>{path}</p>
      </AppPageFrame>
    </div>
  ))
}

it('leads by keyboard through the pages of an app', async () => {
  await render(
    <MemoryRouter initialEntries={['/settings/email-accounts']}>
      <Pages />
    </MemoryRouter>,
  )
  const tabs = page.getByRole('navigation', { name: 'Email settings' })
  await expect.element(tabs.getByRole('link', { name: 'Mailboxes' })).toHaveAttribute('aria-current', 'page')
  await tabs.getByRole('link', { name: 'Mailboxes' }).click()
  await userEvent.keyboard('{Tab}{Enter}')
  await expect.element(page.getByText('/settings/email-templates')).toBeVisible()
  await userEvent.keyboard('{Tab}{Enter}')
  await expect.element(page.getByText('/settings/apps/email')).toBeVisible()
  await expect.element(tabs.getByRole('link', { name: 'About' })).toHaveFocus()
})

it.each([
  ['tasks', ['Apps']],
  ['calendar', ['Apps', 'Accounts', 'About']],
  ['unheard-of', []],
])('the page of %s has the links %j above it', async (appId, links) => {
  const { container } = await render(
    <MemoryRouter>
      <AppPageFrame appId={appId}>
        <p>The page</p>
      </AppPageFrame>
    </MemoryRouter>,
  )
  await expect.element(page.getByText('The page')).toBeVisible()
  expect([...container.querySelectorAll('a')].map(link => link.textContent)).toEqual(links)
})
