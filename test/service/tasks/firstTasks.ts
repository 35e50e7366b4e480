/*
 * Supplies the tasks that two boards begin with, customer care and warehouse. They are written as
 * short tuples, one for each task, and toFirstTask turns every tuple into an object with named
 * fields and defaults. The mapping runs once when the module loads and keeps the order of the
 * lines. Nothing here creates records: columns, members and days are plain numbers that the
 * importing code has to resolve.
 */
import type { TaskPriority } from '../../../features/tasks/taskRecords.ts'

/** A task to begin with. Days count from today; members by their numbers. */
interface FirstTask {
  /**
   * Counts from 0, in the same order as the first columns of a board in boards.ts: to do, in
   * progress, waiting, done. A change of order there has to be made here too.
   */
  column: number
  priority: TaskPriority
  /**
   * With 0 a task is due today, with -1 it was due yesterday and with 13 it is due in thirteen
   * days. Null stands for no due date, which is why 0 must not be treated as missing.
   */
  due: number | null
  /**
   * The numbers used below run from 1 to 7, so the directory needs at least that many members. An
   * empty list leaves the task to nobody.
   */
  assignees: number[]
  /**
   * Plain text, unlike the description: an ampersand stands here as it is.
   */
  title: string
  /**
   * HTML, so an ampersand has to be written as an entity, and paragraphs, lists and bold text come
   * as tags. Some lines hold bare text without any tag.
   */
  description: string
  /** Titles. */
  subtasks: string[]
  /**
   * How many files the task has, not which ones. The line titled withEveryFile gives no number and
   * so ends up with 0 here; this count says nothing about the files of that task.
   */
  files: number
}

/**
 * The places are fixed by order, and the last three may be left out from the end. A line that
 * wants a file count must therefore fill in the description and the subtasks before it, if only
 * with an empty list.
 */
type Line = [
  column: number,
  priority: TaskPriority,
  due: number | null,
  assignees: number[],
  title: string,
  description?: string,
  subtasks?: string[],
  files?: number,
]

/**
 * Names for the column numbers, so that the lines below can be read. The constant types keep each
 * name tied to its one number.
 */
const [toDo, inProgress, waiting, done] = [0, 1, 2, 3] as const
/**
 * Thirty-five names, which become as many subtasks of a single task. The other tasks have three
 * subtasks at most, so this one shows how a long list behaves.
 */
const people = [
  ...['Ava Lind', 'Ben Okafor', 'Carla Reyes', 'Dmitri Volkov', 'Ellen Park', 'Felix Brandt', 'Gina Russo'],
  ...['Hugo Maier', 'Iris Chen', 'Jack Doyle', 'Kira Sato', 'Liam Novak', 'Mona Farah', 'Nils Berg'],
  ...['Olga Petrov', 'Paul Mercer', 'Quinn Avery', 'Rosa Diaz', 'Sven Holt', 'Tara Singh', 'Uma Patel'],
  ...['Vera Kovacs', 'Will Grant', 'Xenia Moss', 'Yusuf Demir', 'Zoe Hart', 'Adam Frost', 'Bella Cruz'],
  ...['Cem Aydin', 'Dora Weiss', 'Emil Krag', 'Fay Turner', 'Gus Lowe', 'Hana Ito', 'Ivan Sorel'],
]

/** The title of a task with a file of each kind. */
export const withEveryFile = 'Draw the seating plan for the reading room'

// Notes hang on the first two.
const customerCare: Line[] = [
  [toDo, 'normal', 0, [2], 'Send the measurements', 'To Lindgren &amp; Vale, for the third floor.'],
  [toDo, 'normal', 1, [3], 'Join the deliveries'],
  [
    toDo,
    'normal',
    -1,
    [],
    'Call back about the invoice',
    'She asks for Riverbend Dental. <strong>Mornings only.</strong>',
  ],
  [
    inProgress,
    'critical',
    0,
    [1, 4],
    'Send the signed contract to Maya Ortiz',
    '<p>Both showrooms sign. The new address for Grand Avenue is in the second copy.</p><ul><li><p>Countersign both copies</p></li><li><p>Put the renewal date into the calendar</p></li></ul>',
    [
      'Check the delivery address with Maya',
      'Countersign both copies',
      'Put the renewal date into the calendar',
    ],
    3,
  ],
  [
    toDo,
    'high',
    1,
    [2],
    'Book the freight for Paper Lantern Books',
    'One delivery, two pallets. Ingrid needs the heights before noon.',
    [],
    1,
  ],
  [
    toDo,
    'normal',
    6,
    [3, 5],
    'Call back everyone from the trade fair list',
    '',
    people.map(name => `Call ${name}`),
  ],
  [
    inProgress,
    'high',
    -2,
    [5],
    'Find out why order 4802 arrived scratched',
    'Pictures are in the mail thread. Hale Packaging says the boxes were fine.',
    [],
    4,
  ],
  [toDo, 'normal', 9, [2, 3, 4, 6, 7], 'Measurements for Lindgren & Vale, third floor'],
  [toDo, 'low', null, [], 'New price list for the lamp series'],
  [
    inProgress,
    'normal',
    4,
    [4],
    'Quote for 40 desks, Summit Row Hotels',
    'They open a week earlier than planned.',
    ['Ask the warehouse for dates', 'Add the installation'],
    2,
  ],
  [
    waiting,
    'high',
    2,
    [1],
    'Approval of the service plan by Tidewater Clinics',
    'No calls on Tuesdays and Thursdays.',
  ],
  [done, 'normal', 3, [2], 'Invoice for Riverbend Dental', '', [], 1],
  [done, 'normal', null, [3], 'Showroom keys for the installers'],
  [waiting, 'normal', 13, [6], 'Ask Northgate Cables for samples'],
  [done, 'high', null, [1, 5], 'Return of the damaged chairs', '', ['Pick-up', 'Credit note', 'New chairs']],
  [toDo, 'high', 0, [1], 'Prepare the visit of Copperleaf Events'],
  [toDo, 'normal', 2, [1, 2], 'Offer a second showroom date to Elise Tran'],
  [inProgress, 'normal', 5, [6], 'Translate the care instructions for oak tops'],
  [waiting, 'low', 20, [7], 'Photos of the finished Kitebridge studio'],
  [done, 'low', -5, [4], 'Thank Solberg Freight for the Saturday run'],
  [
    toDo,
    'critical',
    -3,
    [2, 5],
    'Refund the double payment of Fieldstone Fitness',
    'Paid on the 3rd and again on the 5th.',
  ],
  [toDo, 'normal', 7, [], 'Ask for a review: Blue Orchard Schools'],
  [
    inProgress,
    'high',
    1,
    [3],
    'Replace the missing table legs for Winslow Bakery',
    'Four legs, matt black, M8 bolts.',
  ],
  [waiting, 'normal', 3, [5], 'Colour samples back from Cedar & Post'],
  [done, 'normal', -1, [1], 'Renew the frame agreement with Hale Packaging', '', [], 2],
  [toDo, 'low', 30, [7], 'Sort the returned samples'],
  [toDo, 'normal', null, [6], 'Write down how to clean the felt panels'],
  [inProgress, 'normal', 2, [2, 7], 'Plan the installation at Ferrante'],
  [waiting, 'high', -1, [4], 'Insurance papers for the broken glass door'],
  [done, 'normal', -8, [3], 'Send spare keys to Fieldstone Fitness'],
  [toDo, 'high', 3, [5], 'Call Amara Diallo about the lobby chairs'],
  [toDo, 'normal', 4, [1], 'Check the warranty of desk 2207'],
  [inProgress, 'low', null, [], 'Collect questions for the help page'],
  [waiting, 'normal', 6, [2], 'Answer of the architect about the ceiling height'],
  [done, 'high', -2, [2, 3], 'Late delivery to Riverbend Dental'],
  [toDo, 'normal', 5, [4], 'Send the spring catalogue to all partners'],
  [toDo, 'low', 14, [], 'Ask customers about the new packaging'],
  [inProgress, 'normal', 1, [1, 6], 'Number the boxes of the Tidewater order'],
  [waiting, 'low', null, [3], 'Logo file of Copperleaf Events'],
  [done, 'normal', null, [7], 'Order new visitor badges'],
  [toDo, 'normal', 8, [3], 'Book a technician for the standing desks'],
  [toDo, 'high', -4, [6], 'Explain the customs fee to Paper Lantern Books'],
  [inProgress, 'critical', 0, [5, 2, 1], 'Elevator blocked at Summit Row: unload by hand'],
  [waiting, 'normal', 2, [7], 'Purchase order from Blue Orchard Schools'],
  [done, 'normal', -6, [5], 'Correct the address in order 4711'],
  [toDo, 'normal', 10, [], 'Find a second supplier for cable trays'],
  [toDo, 'normal', 2, [2], 'Remind Kitebridge of the deposit'],
  [inProgress, 'normal', 3, [4], withEveryFile],
  [waiting, 'normal', 9, [1], 'Second opinion on the wobbling table'],
  [done, 'low', -12, [6], 'Tidy up the old price lists'],
  [toDo, 'low', 21, [4], 'Invite clients to the summer evening'],
  [toDo, 'high', 1, [3, 4], 'Exchange the wrong fabric at Cedar & Post'],
  [inProgress, 'normal', 7, [7], 'Compare three offers for moving blankets'],
  [waiting, 'high', 0, [2], 'Parking permit for the truck on Alder Quay'],
  [done, 'normal', -3, [1], 'Confirm the appointment with Theo Lindgren'],
  [toDo, 'normal', 12, [5], 'Label the demo chairs'],
  [toDo, 'normal', null, [], 'Update the opening hours on the phone menu'],
  [inProgress, 'low', 11, [3], 'Archive the offers of last year'],
  [waiting, 'normal', 5, [6], 'Key card for the loading dock'],
  [done, 'high', -1, [4, 5], 'Emergency repair at Tidewater Clinics'],
  [toDo, 'normal', 3, [1], 'Measure the door width at Winslow Bakery'],
  [toDo, 'low', 18, [2], 'Ask Derek about shorter cables'],
  [inProgress, 'normal', 2, [6], 'Write the handover for next week'],
  [waiting, 'low', 25, [], 'Feedback on the new brochure'],
  [done, 'normal', -9, [7], 'Return the borrowed hand truck'],
]

/**
 * These lines stop after the title, so their tasks get no subtasks and a file count of 0. No task
 * here is in the waiting column.
 */
const warehouse: Line[] = [
  [toDo, 'normal', 1, [6], 'Count the lamp shades'],
  [toDo, 'high', 2, [6, 7], 'Make room for the container from Genoa'],
  [inProgress, 'normal', null, [7], 'Repair the second pallet truck'],
  [done, 'normal', -2, [3], 'New labels for aisle 4'],
]

const toFirstTask = (line: Line): FirstTask => {
  // Defaults step in for places that were left out, not for null, so a due date of null stays
  // null. The list for missing subtasks is made anew on each call, and no two tasks share it.
  const [column, priority, due, assignees, title, description = '', subtasks = [], files = 0] = line
  return { column, priority, due, assignees, title, description, subtasks, files }
}

/**
 * Importers share these objects, so a change to one is seen by all of them.
 */
export const firstTasks = {
  customerCare: customerCare.map(toFirstTask),
  warehouse: warehouse.map(toFirstTask),
}
