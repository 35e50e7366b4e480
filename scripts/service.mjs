// A service to try the program against, with the made-up company in it:
//   npm run service                       keeps its addresses from one start to the next
//   npm run service -- --port 50000       a second one beside it
import path from 'node:path'
import { createInterface } from 'node:readline'
import { parseArgs } from 'node:util'
import { buildEnv, listMembers, sayCodes } from './company.mjs'
import { servePages } from './servePages.mjs'
import { endWith, installPackages, root } from './setup.mjs'

const { values } = parseArgs({ options: { port: { type: 'string', default: '48930' } } })
installPackages()
const { startService } = await import('../test/service/service.ts')
const { live } = await import('../test/company/life.ts')
const { PASSWORD } = await import('../test/service/directory.ts')
const { MAIN_LINE } = await import('../canned/data/company.ts')
const { contactPhone } = await import('../canned/data/contacts.ts')
const { mockCallLegs } = await import('../canned/data/liveCalls.ts')

const endBusy = error =>
  endWith(`The service did not start: ${error.message}
Another one may be running. Choose other ports with "npm run service -- --port 50000".`)
const service = await startService({ firstPort: Number(values.port) }).catch(endBusy)

// The sign-in to a mailbox leads the browser back to the program over its pages, as `npm start` builds them.
const { address } = await servePages(path.join(root, 'dist/pages'), Number(values.port) + 24).catch(endBusy)
service.deployment.api.emailOAuthRedirectOrigin = address

const { MARNU_DEPLOYMENT } = buildEnv(service, path.join('dist', `service-${values.port}`))

sayCodes(service)

const customer = { ownerNumber: MAIN_LINE, peerNumber: contactPhone(1) }
const colleague = service.directory.member(2)
const commands = {
  sms: ['a customer texts', text => service.history.receiveSms({ ...customer, message: text || 'Hello!' })],
  call: ['a customer calls in vain', () => service.history.addCall(customer)],
  chat: ['a colleague writes in "general"', text => service.chat.say(colleague, 'general', text || 'Hello!')],
  typing: [
    'a colleague types in "general"',
    () => service.chat.type(colleague, service.chat.channel('general')),
  ],
  channels: [
    'many channels are made, 40 or as many as you say',
    count =>
      service.chat.addChannels(Array.from({ length: Number(count) || 40 }, (_, n) => `project ${n + 1}`)),
  ],
  members: [
    'many people join, 40 or as many as you say',
    count => service.directory.hire(Number(count) || 40),
  ],
  mail: [
    'a customer writes a mail',
    text => service.mail.receive('sales@larkfield.example.com', text ? { subject: text } : {}),
  ],
  notifier: ['the notifier goes down, and up again', () => service.sockets.notifier.toggle()],
  notice: ['the service has news', text => service.notifications.create({ title: text || 'News' })],
  team: ['the team is on the phone', () => service.floor.setCalls(mockCallLegs())],
  live: ['all of this by itself, now and then', () => live(service, null)],
  expire: ['all tokens run out', () => service.sessions.expireAll()],
}

const start = user =>
  `MARNU_DEPLOYMENT=${MARNU_DEPLOYMENT} npm start -- ${service.trust} --user-data-dir=${path.join(root, 'dist', user)}`

console.log(`
The service is up. Start the program against it in another terminal:

  ${start('first-user')}

A second user beside the first:

  ${start('second-user')}

Everybody signs in with the password "${PASSWORD}":

${listMembers(service)}
  ${service.directory.newcomer.email}  (of a new company without a number)

Type here to make something happen; Ctrl+C ends.

${Object.entries(commands)
  .map(([name, [what]]) => `  ${name.padEnd(10)}${what}`)
  .join('\n')}
`)

for await (const line of createInterface({ input: process.stdin })) {
  const [name, ...words] = line.trim().split(' ')
  const command = commands[name]
  if (command) command[1](words.join(' '))
  else if (name) console.log(`There is no "${name}".`)
}
