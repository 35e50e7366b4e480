import { expect, it } from 'vitest'
import { legOf, mockCallLegs } from '../../canned/data/liveCalls'
import { patient } from '../patience'
import { startColleague } from '../pbx/colleague'
import { isPbxInstalled, startPbx } from '../pbx/pbx'
import { serveSpeech } from '../pbx/speechService'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

it.skipIf(!isPbxInstalled)('lets an administrator watch the team and join a call', async () => {
  const pbx = await startPbx()
  // Takes the calls to the PBX's own code for listening in.
  const leg = await startColleague(pbx, `*33${legOf(2)}`)
  await using service = await startService({ sipDomain: pbx.address })
  await using program = await launch({ api: service.api, args: ['--use-fake-device-for-media-stream'] })
  const page = await program.window('main')
  page.setDefaultTimeout(patient.timeout)
  const speech = await serveSpeech(page, 'right')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const bar = page.getByRole('region', { name: 'Monitored call' })
  const panel = page.getByRole('region', { name: 'Live transcript' })
  const shows = (where: typeof bar, text: string | RegExp) =>
    expect.poll(() => where.innerText(), patient).toMatch(text)

  await openInbox(program, service.directory.member(1))
  await page.getByRole('link', { name: 'Team', exact: true }).click()
  await page.getByText('Phone connected').waitFor()
  await page.getByText('No live calls right now').waitFor()
  service.floor.setCalls(mockCallLegs())
  const call = page.getByRole('row', { name: /^Marcus Bell Ext\. 1002/ })
  await call.getByRole('button', { name: 'Join' }).click()
  await page.getByRole('menuitem', { name: 'Talk to agent' }).click()

  await shows(bar, /Joining…/)
  const joined = await leg.next()
  await joined.answer()
  await shows(bar, /Talking to agent · Marcus Bell/)
  await expect.poll(() => joined.sound.digits, patient).toBe('2')
  await bar.getByRole('radio', { name: 'Barge' }).click()
  await expect.poll(() => joined.sound.digits, patient).toBe('23')

  await shows(panel, 'ElevenLabs API key needed')
  await button('Add key').click()
  await page.getByLabel('ElevenLabs API key').fill('right')
  await button('Save').click()
  await expect.poll(() => speech.connections.length, patient).toBe(1)
  speech.connections[0]!.say('committed_transcript', { text: 'Good morning' })
  await shows(panel, /00:\d\d\s+Good morning/)

  await bar.getByRole('button', { name: 'Leave' }).click()
  await expect.poll(() => joined.hasEnded, patient).toBe(true)
  await page.getByText('Monitoring ended').waitFor()
  await shows(panel, 'Good morning')
  await leg.stop()
  await pbx.stop()
})
