import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { User } from '@/core/services/records'
import { SYSTEM_USER_UUIDS, useUsersStore } from '@/features/directory/usersStore'
import { Sheet, SheetContent, SheetTitle } from '@/ui/overlays/Sheet'
import { findBlocks } from './blockMenu'
import TaskRichEditor from './TaskRichEditor'

const person = (uuid: string, firstName: string, email = '') =>
  ({ uuid, firstName, lastName: '', email }) as User

let html = ''
const close = vi.fn()

/** In a panel, as it stands in the program. */
async function open(content = '', onFiles?: (files: readonly File[]) => void) {
  await render(
    <Sheet open onOpenChange={close}>
      <SheetContent aria-describedby={undefined}>
        <SheetTitle>Task</SheetTitle>
        <TaskRichEditor
          content={content}
          onFiles={onFiles}
          onChange={changed => {
            html = changed
          }}
        />
      </SheetContent>
    </Sheet>,
  )
  await page.getByRole('textbox', { name: 'Description' }).click()
}

beforeEach(() => {
  close.mockClear()
  const colleagues = [person('u2', 'Ben'), person('u1', 'Ann'), person('u3', '', 'cho@example.com')]
  useUsersStore.setState({ allUsers: [person(SYSTEM_USER_UUIDS[0]!, 'Robot'), ...colleagues] })
})

it.each([
  ['list', 'Bullet list, Numbered list, Checklist'],
  ['todo', 'Checklist'],
  ['TITLE', 'Heading 1, Heading 2'],
  ['p', 'Text, Code block'],
  ['nothing', ''],
])('finds for "/%s": %s', (query, titles) => {
  expect(
    findBlocks(query)
      .map(({ title }) => title)
      .join(', '),
  ).toBe(titles)
})

it('offers blocks after "/" and colleagues after "@", by keys and by mouse', async () => {
  await open()
  await userEvent.keyboard('/todo{Enter}Ask ')
  await userEvent.keyboard('@')
  const names = () =>
    page
      .getByRole('option')
      .elements()
      .map(option => option.lastChild?.textContent)
  await expect.poll(names).toEqual(['Ann', 'Ben', 'cho@example.com'])
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{Enter}or @')
  await page.getByRole('option', { name: 'Ann' }).click()
  await userEvent.keyboard('too')
  await expect
    .poll(() => html)
    .toMatch(/^<ul data-type="taskList">.*data-uuid="u2".*@Ben<\/span> or .*@Ann<\/span> too/)
  expect(close).not.toHaveBeenCalled()
})

it('closes only its list by Escape, and leaves Enter alone in an empty one', async () => {
  await open()
  await userEvent.keyboard('/')
  await expect.element(page.getByRole('listbox')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  expect(close).not.toHaveBeenCalled()
  await userEvent.keyboard('{Backspace}/zz')
  await expect.element(page.getByText('No matching blocks')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => html).toBe('<p>/zz</p><p></p>')
})

it('reads a stored mention back as one', async () => {
  await open(
    '<p><span data-type="mention" data-id="u2" data-label="Ben" data-uuid="u2">@Ben</span> called</p>',
  )
  await userEvent.keyboard('{Control>}{End}{/Control}!')
  await expect.poll(() => html).toMatch(/data-uuid="u2"[^>]*>@Ben<\/span> called!/)
})

it.each([
  ['a file to the upload', 'image/png', ''],
  ['a text into the document', 'text/plain', '<p>pasted</p>'],
])('takes %s', async (_, type, text) => {
  html = ''
  const onFiles = vi.fn()
  await open('', onFiles)
  const clipboardData = new DataTransfer()
  if (text) clipboardData.setData(type, 'pasted')
  else clipboardData.items.add(new File(['x'], 'x.png', { type }))
  page
    .getByRole('textbox', { name: 'Description' })
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  await expect.poll(() => html).toBe(text)
  expect(onFiles).toHaveBeenCalledTimes(text ? 0 : 1)
})
