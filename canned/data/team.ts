import { MAIN_LINE, MOCK_COMPANY, MOCK_NUMBERS } from './company.ts'

const { id, uuid, name, subdomain } = MOCK_COMPANY

const names = [
  ['Dana', 'Whitfield'],
  ['Marcus', 'Bell'],
  ['Priya', 'Anand'],
  ['Tomas', 'Lindqvist'],
  ['Grace', 'Okoro'],
  ['Leo', 'Castellan'],
  ['Hannah', 'Weiss'],
] as const

/** Uuid of member 1 (who is signed in) to 7. */
export const memberUuid = (member: number) => `00000000-0000-4000-8000-00000000000${member}`

/** The members as the company's directory lists them. */
export const MOCK_TEAM = names.map(([firstName, lastName], index) => {
  const member = index + 1
  const isAdmin = member === 1
  const login = `${firstName}.${lastName}`.toLowerCase()
  return {
    id: member,
    email: `${login}@larkfield.example.com`,
    roles: [isAdmin ? 'ROLE_COMPANY_ADMIN' : 'ROLE_USER'],
    firstName,
    lastName,
    sipExtension: String(1000 + member),
    uuid: memberUuid(member),
    isVerified: true,
    avatarUrl: null,
    phoneNumber: isAdmin ? MAIN_LINE : null,
    companies: [{ id, uuid, name, subdomain }],
    ownedCompanies: isAdmin ? [{ id, uuid, name }] : [],
    numbers: isAdmin
      ? MOCK_NUMBERS.slice(0, 1).map(({ id, uuid, number, friendlyNumber }) => ({
          id,
          uuid,
          number,
          friendlyNumber,
        }))
      : [],
    settings: { chat: { username: login, userId: memberUuid(member) } },
  }
})

/** The signed-in administrator, as the profile brings them. */
export const MOCK_USER = {
  id: 1,
  uuid: memberUuid(1),
  email: MOCK_TEAM[0]!.email,
  firstName: MOCK_TEAM[0]!.firstName,
  lastName: MOCK_TEAM[0]!.lastName,
  roles: ['ROLE_USER', 'ROLE_COMPANY_ADMIN', 'ROLE_ADMIN'],
  sipExtension: '1001',
  sipPassword: 'mock-sip-password',
  numbers: MOCK_NUMBERS,
  companies: [MOCK_COMPANY],
  ownedCompanies: [MOCK_COMPANY],
}

/** What stands in for the session's tokens. No service would take them. */
export const MOCK_TOKENS = {
  token: 'mock-access-token',
  shortToken: 'mock-short-token',
  refresh_token: 'mock-refresh-token',
}

const department = (id: number, name: string, color: string, members: number[], uuid: string) => ({
  id,
  name,
  color,
  company: '/api/companies/1',
  users: members.map(memberUuid),
  uuid,
})

export const MOCK_DEPARTMENTS = [
  department(1, 'Sales', '#22c55e', [2, 4], 'dept-sales-uuid'),
  department(2, 'Support', '#3b82f6', [3, 5], 'dept-support-uuid'),
  department(3, 'Engineering', '#a855f7', [7, 6], 'dept-eng-uuid'),
]
