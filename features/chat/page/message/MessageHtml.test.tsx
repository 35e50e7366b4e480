import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { User } from '@/core/services/records'
import { SYSTEM_USER_UUIDS, useUsersStore } from '@/features/directory/usersStore'
import { MessageHtml } from './MessageHtml'

const ann = '0000000a-0000-4000-8000-00000000000b'
const stranger = '0000000c-0000-4000-8000-00000000000d'

beforeEach(() => {
  const user = { uuid: ann, firstName: 'Ann', lastName: 'Lee' } as User
  useUsersStore.setState({ usersByUuid: { [ann]: user } })
})

it.each([
  ['in a sentence', `<p>Hi <b>@${ann}!</b></p><p>Bye</p>`, 'Hi @Ann Lee!Bye'],
  ['in capitals', `@${ann.toUpperCase()}`, '@Ann Lee'],
  ['of nobody known', `@${stranger}`, `@${stranger}`],
  ['of the service itself', `@${SYSTEM_USER_UUIDS[0]}`, '@MARNU'],
])('names a mention %s', async (_, html, text) => {
  const { container } = await render(<MessageHtml html={html} />)
  await expect.poll(() => container.textContent).toBe(text)
})

it('leaves links whole, and lets a message neither ask for input nor leave its place', async () => {
  const html = `<p><a href="https://a.example/@${ann}">a</a> www.b.example <input><button>x</button></p>`
  const { container } = await render(<MessageHtml html={html} />)
  const links = [...container.querySelectorAll('a')].map(({ href, target }) => [href, target])
  expect(links).toEqual([
    [`https://a.example/@${ann}`, '_blank'],
    ['https://www.b.example/', '_blank'],
  ])
  expect(container.querySelector('input, button')).toBeNull()
  expect(getComputedStyle(container.querySelector('.rich-text')!).contain).toBe('paint')
})

it('shows another text with its own mentions', async () => {
  const { container, rerender } = await render(<MessageHtml html={`@${ann}`} />)
  await rerender(<MessageHtml html={`Now @${ann} and @${ann}`} />)
  await expect.poll(() => container.textContent).toBe('Now @Ann Lee and @Ann Lee')
})

it('draws the beginning of a very long message, and all of it when somebody asks', async () => {
  const { container } = await render(
    <MessageHtml html={`<p>${'Again. '.repeat(20_000)}</p><p>The end.</p>`} />,
  )
  expect(container.textContent.length).toBeLessThan(20_000)
  await page.getByRole('button', { name: 'Show all' }).click()
  await expect.element(page.getByRole('dialog').getByText('The end.')).toBeInTheDocument()
})
