import { daysAgo } from './clock.ts'
import { MAIN_LINE, MOCK_NUMBERS, SUPPORT_LINE } from './company.ts'

export const MOCK_TAGS = ['Client', 'Lead', 'Partner', 'Vendor', 'VIP'].map((name, index) => ({
  id: index + 1,
  companyId: 1,
  name,
  contacts: [],
}))

const favourites = [1, 3, 12]

const people = [
  [
    'Maya',
    'Ortiz',
    'Cedar & Post Interiors',
    'Purchasing Manager',
    '15105550112',
    'Oakland',
    'CA',
    'Client VIP',
  ],
  ['Owen', 'Pritchard', 'Tidewater Clinics', 'Facilities Lead', '16195550123', 'San Diego', 'CA', 'Client'],
  [
    'Ingrid',
    'Solberg',
    'Solberg Freight Partners',
    'Partner Manager',
    '12065550134',
    'Seattle',
    'WA',
    'Partner',
  ],
  ['Caleb', 'Winslow', 'Winslow Bakery Group', 'Owner', '15035550145', 'Portland', 'OR', 'Lead'],
  ['Renata', 'Silva', 'Blue Orchard Schools', 'Head of Procurement', '13035550156', 'Denver', 'CO', 'Client'],
  ['Victor', 'Hale', 'Hale Packaging', 'Account Manager', '16025550167', 'Phoenix', 'AZ', 'Vendor'],
  ['Amara', 'Diallo', 'Summit Row Hotels', 'Regional Director', '15125550178', 'Austin', 'TX', 'Client VIP'],
  ['Jonah', 'Petrov', 'Kitebridge Studio', 'Founder', '13125550189', 'Chicago', 'IL', 'Lead'],
  [
    'Lucia',
    'Ferrante',
    'Ferrante Installations',
    'Operations Manager',
    '16175550190',
    'Boston',
    'MA',
    'Partner',
  ],
  ['Samuel', 'Adeyemi', 'Riverbend Dental', 'Office Manager', '14045550101', 'Atlanta', 'GA', 'Client'],
  ['Noor', 'Haddad', 'Fieldstone Fitness', 'Studio Manager', '13055550113', 'Miami', 'FL', 'Client'],
  [
    'Theo',
    'Lindgren',
    'Lindgren & Vale Architects',
    'Principal',
    '12125550124',
    'New York',
    'NY',
    'Partner VIP',
  ],
  ['Bianca', 'Moreau', 'Copperleaf Events', 'Event Planner', '15045550135', 'New Orleans', 'LA', 'Lead'],
  ['Derek', 'Sung', 'Northgate Cables', 'Sales Representative', '12145550146', 'Dallas', 'TX', 'Vendor'],
  ['Elise', 'Tran', 'Paper Lantern Books', 'Owner', '16125550157', 'Minneapolis', 'MN', 'Client'],
] as const

const seeds = people.map(([firstName, lastName, companyName, jobTitle, phone, city, state, tags], index) => ({
  jobTitle,
  tags: tags.split(' '),
  /** What both lists below say of a contact. */
  shared: {
    id: index + 1,
    firstName,
    lastName,
    companyName,
    email: `${firstName}.${lastName}@example.com`.toLowerCase(),
    city,
    state,
    country: 'US',
    zip: null,
    address1: null,
    address2: null,
    isBlocked: false,
    cid: phone,
    ownerNumber: MAIN_LINE,
    avatar: null,
    deletedAt: null,
    createdAt: daysAgo(120),
    updatedAt: daysAgo(index + 1),
  },
}))

/** Phone of contact 1 to 15. */
export const contactPhone = (contact: number): string => seeds[contact - 1]!.shared.cid

/** The form of the contact list and of a single contact. */
export const MOCK_CONTACTS = seeds.map(({ shared, jobTitle, tags }) => ({
  ...shared,
  jobTitle,
  number: { id: 1, number: MAIN_LINE, deletedAt: null, createdAt: daysAgo(120), updatedAt: daysAgo(2) },
  phoneNumbers: [{ id: 10 * shared.id, phoneNumber: shared.cid }],
  tags: tags.map(name => ({ id: MOCK_TAGS.find(tag => tag.name === name)?.id ?? 0, name })),
}))

const { id, number, friendlyNumber, provider, features, status, label, uuid } = MOCK_NUMBERS[0]!

const byPhone = Object.fromEntries(
  seeds.map(({ shared }) => [
    shared.cid,
    {
      ...shared,
      isFavorite: favourites.includes(shared.id),
      phoneNumbers: [{ id: shared.id, phoneNumber: shared.cid, isPrimary: true }],
      number: {
        id,
        number,
        friendlyNumber,
        cid: shared.cid,
        areaCode: '415',
        country: 'US',
        provider,
        features,
        status,
        label,
        uuid,
        deletedAt: null,
        createdAt: daysAgo(120),
        updatedAt: daysAgo(2),
      },
    },
  ]),
)

/** Contacts by own number and by their phone. Both lines share the same people. */
export const MOCK_CONTACT_GROUPS = { [MAIN_LINE]: byPhone, [SUPPORT_LINE]: byPhone }
