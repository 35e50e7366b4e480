import { initialsOf } from '@/core/text/text'

export interface DialerDisposition {
  id: string
  label: string
  /** The number key that picks it; empty for none. */
  shortcut: string
  tone: 'positive' | 'neutral' | 'negative'
  /** Offered after calls. */
  enabled: boolean
  builtIn: boolean
}

/** A message for voicemails. There is no sound to it. */
interface DialerRecording {
  id: string
  name: string
  duration: string
}

export type LeadStatus = 'queued' | 'contacted' | 'callback' | 'voicemail' | 'no-answer' | 'dnc'

export interface DialerLead {
  id: string
  name: string
  initials: string
  company: string
  title: string
  phone: string
  tz: string
  status: LeadStatus
  attempts: number
  lastAttempt?: string
  note?: string
}

const disposition = (id: string, label: string, shortcut: string, tone: DialerDisposition['tone']) => ({
  id,
  label,
  shortcut,
  tone,
  enabled: true,
  builtIn: true,
})

export const DEFAULT_DISPOSITIONS: readonly DialerDisposition[] = [
  disposition('interested', 'Interested', '1', 'positive'),
  disposition('callback', 'Callback', '2', 'neutral'),
  disposition('not-interested', 'Not interested', '3', 'negative'),
  disposition('voicemail', 'Left voicemail', '4', 'neutral'),
  disposition('no-answer', 'No answer', '5', 'neutral'),
  disposition('wrong-number', 'Wrong number', '6', 'negative'),
  disposition('dnc', 'Do not call', '7', 'negative'),
]

export const MOCK_VOICEMAILS: readonly DialerRecording[] = [
  { id: 'vm-intro', name: 'Intro — renewals', duration: '0:22' },
  { id: 'vm-webinar', name: 'Webinar follow-up', duration: '0:18' },
  { id: 'vm-generic', name: 'Generic callback', duration: '0:15' },
]

export const MOCK_CALLER_IDS = ['+1 (415) 555-0142', '+1 (212) 555-0188', '+1 (646) 555-0110'] as const

const dana = { name: 'Dana Whitfield', initials: 'DW' }

export interface DialerCampaign {
  id: string
  name: string
  description: string
  status: 'active' | 'paused' | 'draft' | 'completed'
  total: number
  dialed: number
  connected: number
  callerId: string
  owner: { name: string; initials: string }
  updatedAt: string
}

export const MOCK_CAMPAIGNS: readonly DialerCampaign[] = [
  {
    id: 'cmp-q3-renewals',
    name: 'Q3 Renewals — SMB',
    description: 'Accounts with contracts expiring in the next 60 days.',
    status: 'active',
    total: 248,
    dialed: 106,
    connected: 31,
    callerId: MOCK_CALLER_IDS[0],
    owner: dana,
    updatedAt: '12 min ago',
  },
  {
    id: 'cmp-webinar',
    name: 'Webinar follow-up',
    description: 'Attendees of the Aug 12 product webinar.',
    status: 'paused',
    total: 92,
    dialed: 58,
    connected: 19,
    callerId: MOCK_CALLER_IDS[1],
    owner: { name: 'Marcus Bell', initials: 'MB' },
    updatedAt: '2 h ago',
  },
  {
    id: 'cmp-inbound-leads',
    name: 'Inbound trial signups',
    description: 'Trials started in the last 7 days, no call yet.',
    status: 'draft',
    total: 64,
    dialed: 0,
    connected: 0,
    callerId: MOCK_CALLER_IDS[0],
    owner: dana,
    updatedAt: 'Yesterday',
  },
  {
    id: 'cmp-winback',
    name: 'Win-back — churned 2025',
    description: 'Churned accounts with >$500 MRR.',
    status: 'completed',
    total: 120,
    dialed: 120,
    connected: 42,
    callerId: MOCK_CALLER_IDS[2],
    owner: { name: 'Priya Anand', initials: 'PA' },
    updatedAt: 'Aug 14',
  },
]

const lead = (
  name: string,
  title: string,
  company: string,
  phone: string,
  tz: string,
  more: Partial<DialerLead> = {},
) => ({ name, title, company, phone, tz, status: 'queued' as const, attempts: 0, ...more })

// The script makes an e-mail address of a company's first word: these words belong to nobody.
export const MOCK_LEADS: readonly DialerLead[] = [
  lead('Nadia Corvin', 'Operations Lead', 'Velmarrowin Dental', '+1 (415) 555-0151', 'PT'),
  lead('Felix Amadi', 'Owner', 'Tarnquillo Roofing', '+1 (312) 555-0162', 'CT', {
    attempts: 1,
    lastAttempt: 'Aug 11, 14:05',
  }),
  lead('Greta Holm', 'Office Manager', 'Ostrefeldin Legal', '+1 (646) 555-0173', 'ET'),
  lead('Marisol Quintero-Vega', 'Director of Facilities', 'Pembrindelle Clinics', '+1 (206) 555-0184', 'PT', {
    attempts: 2,
    lastAttempt: 'Aug 12, 16:20',
    note: 'Asked for a call after the audit, best before noon.',
  }),
  lead('Devon Pruitt', 'Head of Sales', 'Corvanthello Fleet', '+1 (503) 555-0195', 'PT'),
  lead('Ines Takahashi', 'Founder', 'Hallowmeerix Studio', '+1 (212) 555-0106', 'ET', {
    attempts: 1,
    lastAttempt: 'Aug 13, 09:15',
  }),
  lead('Colm Brannigan', 'IT Manager', 'Zephrindallo Storage', '+1 (214) 555-0117', 'CT'),
  lead('Lena Ostrowski', 'Purchasing', 'Brinkovarre Printing', '+1 (617) 555-0128', 'ET'),
  lead('Samir Haddad', 'Managing Partner', 'Dunmarrelli Advisors', '+1 (408) 555-0139', 'PT', {
    attempts: 3,
    lastAttempt: 'Aug 14, 11:40',
  }),
  lead('Tess Whitlow', 'Practice Manager', 'Elderquistan Vets', '+1 (303) 555-0140', 'MT'),
  lead('Owen Falk', 'Service Director', 'Foxhadrinne Heating', '+1 (619) 555-0152', 'PT', {
    attempts: 1,
    lastAttempt: 'Aug 14, 15:30',
  }),
  lead('Priscilla Nwosu', 'Head of People', 'Grenwhistlow Foods', '+1 (512) 555-0163', 'CT'),
  lead('Jonas Eklund', 'Chief of Staff', 'Jasperlundo Travel', '+1 (305) 555-0174', 'ET', {
    status: 'contacted',
    attempts: 1,
    lastAttempt: 'Today, 09:12',
    note: 'Wants the new plan. Send the offer for 12 seats.',
  }),
  lead('Amira Castellanos', 'Operations Manager', 'Kettlemoorin Logistics', '+1 (213) 555-0185', 'PT', {
    status: 'callback',
    attempts: 2,
    lastAttempt: 'Today, 09:26',
    note: 'Call back today at 15:00.',
  }),
  lead('Bram Hollis', 'Owner', 'Lindoravenna Joinery', '+1 (816) 555-0196', 'CT', {
    status: 'voicemail',
    attempts: 1,
    lastAttempt: 'Today, 09:31',
  }),
  lead('Yuki Sandoval', 'Finance Lead', 'Mossavanello Labs', '+1 (510) 555-0107', 'PT', {
    status: 'no-answer',
    attempts: 2,
    lastAttempt: 'Today, 09:33',
  }),
  lead('Reid Vandermeer', 'General Manager', 'Northquillan Hotels', '+1 (504) 555-0118', 'CT', {
    status: 'dnc',
    attempts: 1,
    lastAttempt: 'Aug 8, 10:02',
    note: 'Asked not to be called again.',
  }),
].map((lead, index) => ({
  ...lead,
  id: `ld-${String(index + 1).padStart(2, '0')}`,
  initials: initialsOf(lead.name),
}))

export const MOCK_SCRIPT = [
  {
    id: 'opener',
    title: 'Opener',
    body: 'Hi {{first_name}}, this is {{agent_name}} with Marnu. Do you have 30 seconds for me?',
  },
  {
    id: 'reason',
    title: 'Reason for calling',
    body: 'The contract of {{company}} renews on {{renewal_date}}. The new plan has two changes: calls are written down as you speak, and every line takes texts.',
  },
  {
    id: 'qualify',
    title: 'Qualify',
    body: 'How many people are on the phones today? And how do you dial out, by hand or from a list?',
  },
  {
    id: 'objections',
    title: 'Common objections',
    body: '“We tried a dialer, it kept leaving us on voicemails.” Ours knows a voicemail within 1.5 s, so you only hear people.',
  },
  {
    id: 'close',
    title: 'Close',
    body: 'Does {{proposed_time}} work? I will send the invitation to {{email}}.',
  },
] as const

export const MOCK_TODAY_STATS = [
  { id: 'calls-h', label: 'Calls / hour', value: '312', delta: '+18%', deltaTone: 'up' },
  { id: 'connect', label: 'Connect rate', value: '24%', delta: '+3 pts', deltaTone: 'up' },
  { id: 'talk', label: 'Talk time', value: '1h 42m', delta: '−6 min', deltaTone: 'down' },
  { id: 'vm', label: 'Voicemails dropped', value: '87', delta: '+12', deltaTone: 'up' },
] as const
