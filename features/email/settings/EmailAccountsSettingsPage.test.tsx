import { beforeEach, describe, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import type { Profile } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire, heldAnswers, refuse } from '@/test/wire'
import type { EmailAccount } from '../emailRecords'
import EmailAccountsSettingsPage from './EmailAccountsSettingsPage'

const shown = vi.hoisted(() => [] as string[])
vi.mock('sonner', () => {
  const say = (text: string) => shown.push(text)
  return { toast: { error: say, success: say, info: say } }
})

const account = (fields: Partial<EmailAccount>) => ({
  id: 'a',
  emailAddress: 'ann@example.com',
  provider: 'imap_custom',
  status: 'active',
  imapHost: 'imap.example.com',
  imapPort: 993,
  smtpHost: 'smtp.example.com',
  smtpPort: 465,
  ...fields,
})
const refused = refuse(422, { violations: [{ message: 'Wrong password.' }] })

async function open(accounts: unknown, answers: Record<string, unknown> = {}) {
  const wire = fakeWire({ 'GET /api/email_accounts': accounts, ...answers })
  replaceTransport(wire.adapter)
  await render(<EmailAccountsSettingsPage />)
  return wire
}

const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = (name: string) => page.getByLabelText(name, { exact: true })

beforeEach(() => {
  appBus.emit('auth:logout')
  useAuthStore.setState({ user: { uuid: 'me', roles: ['ROLE_ADMIN'] } as Profile, isLoggedIn: true })
  shown.length = 0
})

it.each([
  ['own custom', { sharedWithCount: 2 }, 'Shared · 2', ['Share', 'Share', 'Edit settings', 'Delete']],
  [
    'broken Google',
    { provider: 'google', status: 'error' } as const,
    'Reconnect account',
    ['Share', 'Share', 'Reconnect', 'Delete'],
  ],
  ['granted', { accessKind: 'granted', permission: 'read' } as const, 'Shared · Read', []],
])('offers for the %s mailbox what its user may do', async (_, fields, text, offered) => {
  await open({ member: [account(fields)] })
  await expect.element(page.getByText(text, { exact: true })).toBeVisible()
  const menu = button('Account actions')
  if (menu.query()) await menu.click()
  const found = [...document.querySelectorAll('[data-slot=button], [role=menuitem]')]
  const names = found.map(one => one.textContent.trim())
  expect(names.filter(name => !['Add account', 'Reconnect account'].includes(name))).toEqual(offered)
})

it('shares nothing for users who are no administrators', async () => {
  useAuthStore.setState({ user: { uuid: 'me', roles: ['ROLE_USER'] } as Profile })
  await open({ member: [account({})] })
  await button('Account actions').click()
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toBeVisible()
  expect(page.getByText('Share').query()).toBeNull()
})

it('says why the mailboxes did not load, not that there are none', async () => {
  const answers = [refuse(503, { detail: 'Mail is down' }), { member: [] }]
  await open(() => answers.shift())
  await expect.element(page.getByRole('alert')).toHaveTextContent('Mail is down')
  expect(page.getByText('No email accounts').query()).toBeNull()
  await button('Refresh accounts').click()
  await expect.element(page.getByText('No email accounts')).toBeVisible()
})

describe('the form of a custom mailbox', () => {
  it('names what is wrong, and keeps everything typed when the service refuses', async () => {
    const created = { id: 'new', emailAddress: 'new@example.com', provider: 'imap_custom', status: 'active' }
    const answers = [refused, created]
    const lists = [{ member: [] }, { member: [created] }]
    const wire = await open(() => lists.shift(), { 'POST /api/email_accounts': () => answers.shift() })
    await button('Add email account').click()
    await page.getByRole('button', { name: /^Custom IMAP/ }).click()
    await field('IMAP port').fill('')
    await field('SMTP port').fill('1.5')
    await button('Connect').click()
    const complaints = [...document.querySelectorAll('p[id$=-error]')].map(one => one.textContent)
    expect(complaints).toEqual([
      'Email is required',
      'Password is required',
      'IMAP host is required',
      'IMAP port must be positive',
      'SMTP host is required',
      'SMTP port must be a whole number',
    ])
    const typed = {
      Email: 'new@example.com',
      Password: 'secret',
      'IMAP host': 'imap.example.com',
      'IMAP port': '143',
      'SMTP host': 'smtp.example.com',
      'SMTP port': '25',
    }
    for (const [name, text] of Object.entries(typed)) await field(name).fill(text)
    await button('Connect').click()
    await expect.element(page.getByRole('alert')).toHaveTextContent('Wrong password.')
    await userEvent.keyboard('{Escape}')
    for (const [name, text] of Object.entries(typed)) await expect.element(field(name)).toHaveValue(text)

    await button('Connect').click()
    await expect.element(page.getByRole('heading', { name: 'new@example.com' })).toBeVisible()
    expect(wire.sent.find(({ line }) => line.startsWith('POST'))?.body).toMatchObject({
      imapPort: 143,
      imapEncryption: 'ssl',
      displayName: null,
    })
  })

  it('stays when the old mailbox is gone and the new one refused; the next save creates', async () => {
    const answers = [refused, { id: 'new', emailAddress: 'ann@example.com' }]
    const wire = await open(
      { member: [account({ imapEncryption: 'odd' })] },
      {
        'POST /api/email_accounts/test_connection': {},
        'DELETE /api/email_accounts/a': undefined,
        'POST /api/email_accounts': () => answers.shift(),
      },
    )
    await button('Account actions').click()
    await page.getByRole('menuitem', { name: 'Edit settings' }).click()
    await expect.element(page.getByRole('combobox', { name: 'IMAP encryption' })).toHaveTextContent('odd')
    await field('Password').fill('secret')
    await button('Save').click()
    await expect.element(page.getByRole('alert')).toHaveTextContent('Wrong password.')
    await button('Save').click()
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
    const changes = wire.lines().filter(line => !line.startsWith('GET'))
    expect(changes).toEqual([
      'POST /api/email_accounts/test_connection',
      'DELETE /api/email_accounts/a',
      'POST /api/email_accounts',
      'POST /api/email_accounts',
    ])
  })
})

describe('sharing', () => {
  const grants = [
    { granteeUserUuid: 'gone', permission: 'read', grantorUserUuid: 'me' },
    { granteeUserUuid: 'bo', permission: 'send', grantorUserUuid: 'me', createdAt: '2026-01-05T10:00:00Z' },
  ]
  const users = ['me Ann', 'bo Bo', 'cy Cy'].map((user, id) => {
    const [uuid, firstName] = user.split(' ')
    return { id, uuid, firstName, lastName: 'Li', email: `${uuid}@example.com` }
  })
  const answers = {
    'GET /api/users-all': { member: users },
    'GET /api/email_accounts/a/grants': { items: grants },
    'GET /api/email_accounts/a/grants/audit-log': { items: [] },
    'PUT /api/email_accounts/a/grants': { items: [] },
  }

  it('leaves the access of those alone whom the search hides or the company no longer lists', async () => {
    const wire = await open({ member: [account({})] }, answers)
    await button('Share').click()
    await expect.element(page.getByText(/^Granted by Ann Li · /)).toBeVisible()
    expect(page.getByRole('checkbox', { name: 'Ann Li' }).query()).toBeNull()
    await field('Search members').fill(' CY l')
    await page.getByRole('checkbox').click()
    await page.getByRole('radio', { name: 'Read & send' }).click()
    await button('Save').click()
    await expect.poll(() => shown).toEqual(['Mailbox sharing updated'])
    expect(wire.sent.find(({ line }) => line.startsWith('PUT'))?.body).toEqual({
      grants: [
        { userUuid: 'gone', permission: 'read' },
        { userUuid: 'bo', permission: 'send' },
        { userUuid: 'cy', permission: 'send' },
      ],
    })
  })

  it('cannot be saved before the present access is known', async () => {
    const { hold, waiting } = heldAnswers()
    await open({ member: [account({})] }, { ...answers, 'GET /api/email_accounts/a/grants': hold })
    await button('Share').click()
    await expect.element(button('Save')).toBeDisabled()
    const [first] = await waiting(1)
    first!.answer(refuse(500))
    await expect.poll(() => shown).toEqual(['Failed to load sharing'])
    await expect.element(button('Save')).toBeDisabled()
    await button('Try again').click()
    const [, second] = await waiting(2)
    second!.answer({ items: grants })
    await expect.element(button('Save')).toBeEnabled()
  })
})
