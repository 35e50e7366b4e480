export const MAIN_LINE = '14155550100'
export const SUPPORT_LINE = '14155550150'

export const MOCK_COMPANY = {
  id: 1,
  uuid: '11111111-1111-4111-8111-111111111111',
  name: 'Larkfield Supply',
  subdomain: 'larkfield',
  email: 'hello@larkfield.example.com',
  phoneNumber: MAIN_LINE,
  country: 'US',
  address1: '480 Alder Quay',
  address2: 'Suite 200',
  city: 'San Francisco',
  zip: '94107',
  state: 'CA',
  sipDomain: 'larkfield.example.com',
  color: '#4f46e5',
  logo: null,
}

const ownNumber = (id: number, number: string, friendlyNumber: string, label: string) => ({
  id,
  uuid: `num-${id}-uuid`,
  number,
  friendlyNumber,
  provider: 'telnyx',
  features: ['calls', 'sms'],
  status: 'active',
  label,
  company: MOCK_COMPANY,
})

export const MOCK_NUMBERS = [
  ownNumber(1, MAIN_LINE, '+1 (415) 555-0100', 'Main line'),
  ownNumber(2, SUPPORT_LINE, '+1 (415) 555-0150', 'Support'),
]
