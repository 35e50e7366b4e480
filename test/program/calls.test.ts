import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { patient } from '../patience'
import { isPbxInstalled, startPbx } from '../pbx/pbx'
import { startPhone } from '../pbx/phone'
import { startService } from '../service/service'
import { launch } from './launch'
import { signIn } from './openInbox'

declare global {
  interface Window {
    lastConnection?: RTCPeerConnection
  }
}

/** How much sound the page has got from the other side of its last call. */
const heardEnergy = (page: Page) =>
  page.evaluate(async () => {
    const stats = [...((await window.lastConnection?.getStats()) ?? new Map()).values()]
    return stats.find(({ type }) => type === 'inbound-rtp')?.totalAudioEnergy ?? 0
  })

/** The loudest sample of a sound file, where 1 is all it can hold. */
function loudestIn(file: string): number {
  const samples = readFileSync(file).subarray(44)
  let loudest = 0
  for (let i = 0; i + 1 < samples.length; i += 2) loudest = Math.max(loudest, samples.readInt16LE(i))
  return loudest / 32_768
}

it.skipIf(!isPbxInstalled)(
  'calls the number of a link with sound both ways, and counts the time',
  async () => {
    const pbx = await startPbx()
    const desk = await startPhone(pbx, '905', { answerMode: 'manual' })
    await using service = await startService({ sipDomain: pbx.address })
    // Its microphone beeps once a second.
    await using program = await launch({ api: service.api, args: ['--use-fake-device-for-media-stream'] })
    const page = await program.window('main')
    await page.evaluate(() => {
      const { RTCPeerConnection } = window
      window.RTCPeerConnection = class extends RTCPeerConnection {
        constructor(configuration?: RTCConfiguration) {
          super(configuration)
          window.lastConnection = this
        }
      }
    })
    const user = service.directory.member(1)
    const tray = async () => (await program.desktop()).tray?.title

    await signIn(page, user)
    // Whether the phone is registered by now or not.
    await program.startAgain('tel:905')
    await desk.next('CALL_INCOMING')
    await expect.poll(tray, patient).toMatch(/^ \d\d:\d\d$/)

    await desk.command('accept')
    await expect.poll(() => heardEnergy(page), patient).toBeGreaterThan(0.01)
    const shown = await tray()
    await expect.poll(tray, patient).not.toBe(shown)

    // The next beep of the microphone may be a second away.
    await expect.poll(() => loudestIn(desk.recordings()[0]!), patient).toBeGreaterThan(0.1)

    const callWindow = await program.window('call')
    const press = (name: string) => callWindow.getByRole('button', { name, exact: true }).click()
    await press('Keypad')
    await press('5')
    expect(await desk.next('CALL_DTMF_START')).toMatchObject({ param: '5' })
    await press('Hang up')
    await desk.next('CALL_CLOSED')
    await expect.poll(tray, patient).toBe('')
    await desk.stop()
    await pbx.stop()
  },
)
