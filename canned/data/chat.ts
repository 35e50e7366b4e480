import { daysAgo, minutesAgo } from './clock.ts'
import { MOCK_COMPANY } from './company.ts'
import { MOCK_TEAM, memberUuid } from './team.ts'

interface Attachment {
  url: string
  name: string
  type: string
}

export interface ChatMessage {
  id: string
  roomId: string
  userId: string
  message: string
  type: 'chat'
  isForwarded: boolean
  forwarderFromUserId: string | null
  attachments: Attachment[]
  reactions: { id: string; userId: string; reaction: string; createdAt: string }[]
  replyTo: ChatMessage | null
  isEdited: boolean
  editedAt: string | null
  updatedAt: string | null
  createdAt: string
}

interface Extras {
  reactions?: [member: number, emoji: string][]
  attachments?: Attachment[]
  /** Position of the message in the same room that this one answers. */
  replyTo?: number
  forwardedFrom?: number
  edited?: boolean
}

type Line = [member: number, minutes: number, text: string, extras?: Extras]

function makeRoomUser(userId: string, unreadCount = 0, minutes = 5) {
  return {
    '@id': `/api/room_users/ru-${userId}`,
    userId,
    lastReadAt: minutesAgo(minutes),
    lastReadMessageId: null,
    unreadCount,
    manualAssigned: false,
    departmentIds: [],
    createdAt: daysAgo(60),
    updatedAt: minutesAgo(minutes),
  }
}

const pdf = (name: string): Attachment => ({ url: '#mock-attachment', name, type: 'application/pdf' })

/** The messages of one room, oldest first. */
function conversation(room: string, tag: string, lines: Line[]): ChatMessage[] {
  const messages: ChatMessage[] = []
  for (const [member, minutes, message, extras = {}] of lines) {
    const id = `m-${tag}-${messages.length + 1}`
    const changedAt = extras.edited ? minutesAgo(minutes - 2) : null
    messages.push({
      id,
      roomId: `/api/rooms/${room}`,
      userId: memberUuid(member),
      message,
      type: 'chat',
      isForwarded: extras.forwardedFrom !== undefined,
      forwarderFromUserId: extras.forwardedFrom ? memberUuid(extras.forwardedFrom) : null,
      attachments: extras.attachments ?? [],
      reactions: (extras.reactions ?? []).map(([by, reaction], index) => ({
        id: `${id}-r${index}`,
        userId: memberUuid(by),
        reaction,
        createdAt: minutesAgo(minutes - 1),
      })),
      replyTo: extras.replyTo ? messages[extras.replyTo - 1]! : null,
      isEdited: changedAt !== null,
      editedAt: changedAt,
      updatedAt: changedAt,
      createdAt: minutesAgo(minutes),
    })
  }
  return messages
}

const roomId = (number: number) => `65000000000000000000000${number}`

const everyone = MOCK_TEAM.map(member => member.id)

function room(
  number: number,
  tag: string,
  name: string | null,
  members: number[],
  unreadCount: number,
  createdDaysAgo: number,
  lines: Line[],
) {
  const id = roomId(number)
  const usersIds = members.map(memberUuid)
  const messages = conversation(id, tag, lines)
  const last = messages.at(-1)!
  const record = {
    id,
    type: name === null ? 'direct' : 'public',
    name,
    companyId: MOCK_COMPANY.uuid,
    usersIds,
    roomUsers: usersIds.map((userId, index) => makeRoomUser(userId, index === 0 ? unreadCount : 0)),
    lastMessage: {
      message: last.message,
      userId: last.userId,
      createdAt: last.createdAt,
      messageId: last.id,
    },
    createdAt: daysAgo(createdDaysAgo),
    updatedAt: last.createdAt,
    ...(name === null && { dmKey: usersIds.join(':') }),
  }
  return { record, messages }
}

const rooms = [
  room(1, 'g', 'general', everyone, 0, 90, [
    [
      1,
      1510,
      'Good morning! The new showroom opens its doors today.',
      {
        reactions: [
          [2, '🎉'],
          [5, '🎉'],
        ],
      },
    ],
    [6, 1496, 'The price tags are printed and up. Have a look at the lamps in the window.'],
    [5, 1440, 'First visitor was there at 9:02. She bought a chair.', { reactions: [[1, '😄']] }],
    [
      3,
      1385,
      'I wrote down how we handle damaged deliveries, please read it before Friday.',
      {
        attachments: [pdf('damaged-deliveries.pdf')],
      },
    ],
    [7, 190, 'The order page is down for ten minutes at noon. Nobody loses their basket.'],
    [4, 176, 'Thanks for the warning, I will tell the two customers who order today.'],
    [
      1,
      64,
      'Team lunch tomorrow at 12:30, the long table by the window.',
      {
        reactions: [
          [4, '👍'],
          [7, '👍'],
        ],
      },
    ],
    [2, 12, 'Count me in. I am bringing the lemon cake.'],
  ]),
  room(2, 's', 'sales', [1, 2, 4, 6], 3, 80, [
    [2, 1620, 'Tidewater Clinics renews for two years. Papers go out today.', { reactions: [[1, '👏']] }],
    [4, 1570, 'Nice one! Winslow Bakery wants to see the tables before deciding.'],
    [1, 1535, 'Who has time to drive there with two samples on Thursday?'],
    [4, 1528, 'I can. The van is free in the afternoon.', { replyTo: 3 }],
    [
      6,
      1490,
      'Here is the summer price list, please use no other from now on.',
      {
        attachments: [pdf('prices-summer.pdf')],
      },
    ],
    [2, 420, 'Customer 4719 got a new delivery slot: tomorrow before noon.', { forwardedFrom: 3 }],
    [6, 45, 'Summit Row Hotels asks for 24 lobby chairs in green, needed by the 20th.', { edited: true }],
    [2, 18, 'We have 16 in stock, the other 8 arrive on Monday.'],
    [4, 7, 'Then I will offer them both deliveries without extra cost. Dana, is that fine with you?'],
  ]),
  room(3, 'su', 'support', [1, 3, 5, 7], 1, 70, [
    [3, 1700, 'Two cracked shelves at Cedar &amp; Post. Replacements leave today.'],
    [5, 1660, 'I called her, she was very kind about it.', { reactions: [[3, '❤️']] }],
    [7, 1600, 'Accounts now unlock by themselves after 15 minutes.'],
    [3, 1588, 'That saves us five calls a day. Thank you!', { reactions: [[7, '🙌']] }],
    [5, 310, 'Fieldstone Fitness left a voicemail about a locker. I am calling back in the morning.'],
    [1, 295, 'Offer them a visit this week, they are with us from the first day.'],
    [3, 48, 'A shelf board is missing from order 4802. Does anybody know who packed it?'],
  ]),
  room(5, 'e', 'engineering', [1, 7, 6], 0, 65, [
    [7, 2900, 'The floor planner can now turn furniture by 15 degrees.'],
    [6, 2860, 'Tried it with the Kitebridge plan, works well.', { reactions: [[7, '🚀']] }],
    [7, 1450, 'Next is printing the plan to scale.'],
    [1, 1430, 'Architects have been asking for that for months!'],
    [6, 240, 'Could the plan show our article numbers as well?'],
    [7, 221, 'It can. Small print in the corner of each piece?'],
    [7, 26, 'Printing to scale is on the test page. Please try it with your own printer.'],
  ]),
  room(6, 'r', 'random', everyone, 0, 88, [
    [5, 3100, 'Whose blue umbrella has been standing by the door since March?'],
    [4, 3080, 'Mine. I had given up on it.', { reactions: [[5, '☂️']] }],
    [6, 1720, 'There are tomatoes from my garden in the kitchen.'],
    [
      2,
      1702,
      'Were.',
      {
        reactions: [
          [6, '😂'],
          [1, '😂'],
        ],
      },
    ],
    [3, 130, 'Does anybody want to walk to the harbour after work?'],
    [5, 95, 'Yes! Meet you downstairs at six.'],
  ]),
  room(4, 'dm', null, [1, 2], 2, 40, [
    [1, 260, 'How did the visit at Tidewater go?'],
    [2, 251, 'Very well. Owen wants a floor plan for the second clinic too.', { reactions: [[1, '👍']] }],
    [1, 247, 'Great. Shall I ask Hannah to draw it?'],
    [2, 240, 'Please do, I send her the measurements.'],
    [2, 5, 'Maya from Cedar and Post just texted: the renewal is approved.'],
    [2, 3, 'Do you send the contract or shall I?'],
  ]),
  room(7, 'dp', null, [1, 3], 0, 35, [
    [3, 1560, 'Could I have Friday off? My sister is moving.'],
    [1, 1551, 'Of course. Does Grace know?'],
    [3, 1546, 'She does, and she takes my calls.'],
    [3, 140, 'The list of open cases is in your notes now.'],
  ]),
]

export const MOCK_ROOMS = rooms.map(room => room.record)

/** Messages by room, oldest first. */
export const MOCK_MESSAGES = new Map(rooms.map(({ record, messages }) => [record.id, messages]))

const pins: [type: 'chat' | 'conversation', reference: string][] = [
  ['chat', roomId(2)],
  ['chat', roomId(1)],
  ['conversation', '9001'],
  ['chat', roomId(4)],
  ['conversation', '9007'],
  ['conversation', '9017'],
  ['chat', roomId(5)],
]

export const MOCK_PINS = pins.map(([type, reference], position) => ({
  id: position + 1,
  type,
  reference,
  position,
}))
