import { daysAgo, minutesAgo } from '../../canned/data/clock.ts'
import { memberUuid } from '../../canned/data/team.ts'

/** Who says what; `>` begins an answer to the line before it. */
type Line = [member: number, text: string]

interface SeededMessage {
  userId: string
  message: string
  createdAt: string
  /** Answers the message before it. */
  isReply: boolean
}

const COUNT = 300
const customers = [
  'Tidewater Clinics',
  'Winslow Bakery',
  'Cedar &amp; Post',
  'Summit Row Hotels',
  'Fieldstone Fitness',
  'Kitebridge Studio',
  'Bright Lane School',
]
const goods = ['lobby chairs', 'oak tables', 'shelf boards', 'floor lamps', 'lockers', 'standing desks']
const mention = (member: number) => `@${memberUuid(member)}`

/** What is said on a day about a customer, the goods and an order. */
const days: ((customer: string, things: string, order: number) => Line[])[] = [
  (customer, things, order) => [
    [
      6,
      `<p>Good morning! Today's tour:</p><ol><li><p>${customer}, before ten</p></li><li><p>the harbour office</p></li><li><p>returns from order ${order}</p></li></ol>`,
    ],
    [4, `<p>Van 2 is loaded. The ${things} are at the <strong>back</strong>, the tools in front.</p>`],
    [4, '<p>Leaving now.</p>'],
    [3, `<p>${customer} asks whether we can call ten minutes before we arrive.</p>`],
    [4, '> <p>Will do.</p>'],
    [4, '<p>Delivered and signed. They gave me coffee ☕</p>'],
    [1, '<p>Lovely, thank you all.</p>'],
  ],
  (customer, things, order) => [
    [2, `<p>Order ${order} for ${customer} is confirmed: twelve ${things}.</p>`],
    [2, `<p>${mention(6)} are they in stock?</p>`],
    [6, '> <p>Nine are. The other three arrive on Thursday.</p>'],
    [
      2,
      '<p>Then we deliver everything on Friday, in one go. One visit is better than two, and their caretaker is only there on Fridays anyway.</p>',
    ],
    [6, '<p>Noted.</p>'],
    [5, `<p>I have told ${customer}. They are happy with Friday.</p>`],
  ],
  (customer, things, order) => [
    [
      7,
      `<p>The tracking page shows each van now. Yours is <a href="https://tracking.larkfield.example.com/${order}">here</a>, and the code for the tablet is:</p><pre><code>van-${order}
pin ${((order * 7) % 9000) + 1000}</code></pre>`,
    ],
    [4, '<p>It says that I am in the river.</p>'],
    [7, '> <p>You are <em>beside</em> the river. I will look at it.</p>'],
    [7, `<p>Fixed. <code>map.offset</code> had the wrong sign.</p>`],
    [3, `<p>Could it also tell ${customer} when the ${things} come?</p>`],
    [7, '<p>Next week!</p>'],
  ],
  (customer, things, order) => [
    [
      3,
      `<p>One of the ${things} for ${customer} has a scratch. Pictures are in the case of order ${order}.</p>`,
    ],
    [6, '<p>That happened in the store room, the corner by the door is too narrow.</p>'],
    [1, `> <p>Let us move that shelf on Monday. ${mention(4)} and ${mention(6)}, do you have an hour?</p>`],
    [4, '<p>After two, yes.</p>'],
    [6, '<p>Me too.</p>'],
    [3, `<p>${customer} gets a new one tomorrow and keeps the other at half the price.</p>`],
    [1, '<p>Good solution 👏</p>'],
  ],
  (customer, things) => [
    [
      5,
      `<p>Reminder for ${customer}:</p><ul><li><p>the lift is out of order</p></li><li><p>ring at the <u>side</u> entrance</p></li><li><p>no parking after eleven</p></li></ul>`,
    ],
    [4, '<p>Fourth floor?</p>'],
    [5, '> <p>Fifth. Sorry.</p>'],
    [4, `<p>Then I take Leo along, ${things} do not get lighter on the stairs.</p>`],
    [6, '<p>I have been to the gym once this year, I am ready.</p>'],
    [2, '<p>😂</p>'],
    [4, '<p>All up and standing.</p>'],
  ],
]

/** A channel in which people have worked together for weeks, oldest first; the first line is from last year. */
export function deliveriesMessages(): SeededMessage[] {
  const told: SeededMessage[] = []
  // Back from yesterday: what comes before stands before.
  for (let day = 1; told.length < COUNT - 1; day++) {
    const customer = customers[(day * 3) % customers.length]!
    const lines = days[day % days.length]!(customer, goods[day % goods.length]!, 5000 - day * 3)
    told.unshift(...dayOf(lines, day))
  }
  const first = message(daysAgo(372), [1, '<p>Here goes everything that leaves our house on wheels.</p>'])
  return [first, ...told.slice(1 - COUNT)]
}

/** Who goes on writing does so at once, an answer takes a while. */
function dayOf(lines: Line[], day: number): SeededMessage[] {
  let minutes = day * 24 * 60
  return lines.map((line, place) => {
    minutes -= lines[place - 1]?.[0] === line[0] ? 1 : 12
    return message(minutesAgo(minutes), line)
  })
}

function message(createdAt: string, [member, text]: Line): SeededMessage {
  const isReply = text.startsWith('> ')
  return { userId: memberUuid(member), message: isReply ? text.slice(2) : text, createdAt, isReply }
}
