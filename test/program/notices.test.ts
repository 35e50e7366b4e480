import { expect, it } from 'vitest'
import type { Program } from './launch'
import { heard, launchPlain, listen, plainWindow } from './plainPage'

async function popup(program: Program) {
  const { windows } = await program.desktop()
  return windows['app://local/sms-window.html'] ?? windows['app://local/sms-window']
}

it('shows notices in the corner while the main window is away', async () => {
  await using started = await launchPlain()
  const { program, page } = started
  const send = (message: 'incoming-sms' | 'incoming-email', id: string | number) =>
    page.evaluate(([message, id]) => window.desktopBridge!.send(message, { id }), [message, id] as const)

  await expect
    .poll(async () => (await program.desktop()).windows[plainWindow])
    .toMatchObject({ focused: true })
  await send('incoming-sms', 'seen')
  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  await send('incoming-sms', 7)
  await send('incoming-sms', 7)
  await send('incoming-email', 'mail')
  await expect.poll(() => popup(program)).toMatchObject({ visible: true, above: true, focused: false })
  expect(await page.evaluate(() => window.desktopBridge!.invoke('get-notifications'))).toEqual([
    { id: 7, type: 'sms' },
    { id: 'mail', type: 'email' },
  ])
  const { bounds } = (await popup(program))!
  expect([bounds.x + bounds.width, bounds.y + bounds.height]).toEqual([1920 - 16, 1080 - 16])

  await listen(page, 'open-notification')
  const cards = await program.window('popup')
  await cards.evaluate(() => window.desktopBridge!.send('open-notification', { id: 7, type: 'sms' }))
  await expect.poll(() => heard(page)).toEqual([['open-notification', { id: 7, type: 'sms' }]])
  expect((await program.desktop()).windows[plainWindow]).toMatchObject({ focused: true })

  const start = performance.now()
  await page.evaluate(() => window.desktopBridge!.dismissNotification('mail'))
  await expect.poll(() => popup(program)).toBeUndefined()
  // The second half of a double click still came to it.
  expect(performance.now() - start).toBeGreaterThan(500)
})

it('tells of new mail only while the main window is out of sight, of messages while it has no focus', async () => {
  await using started = await launchPlain()
  const { page } = started
  const meeting = { room: 'K3QZ', displayName: 'Ann Lee', jwt: 'a.b', chatRoomId: 'room-1' }
  // The meeting takes the focus.
  await page.evaluate(data => window.desktopBridge!.openMeetWindow(data), meeting)
  await expect
    .poll(async () => (await started.program.desktop()).windows[plainWindow])
    .toMatchObject({ visible: true, focused: false })
  const notices = await page.evaluate(() => {
    const { send, invoke } = window.desktopBridge!
    send('incoming-email', { id: 'mail' })
    send('incoming-chat', { id: 'chat' })
    return invoke('get-notifications')
  })
  expect(notices).toEqual([{ id: 'chat', type: 'chat' }])
})

it('reports the end of a meeting once', async () => {
  await using started = await launchPlain()
  const { program, page } = started
  const ended = { chatRoomId: 'room-1', roomName: 'K3QZ', displayName: 'Ann Lee' }
  const meeting = { room: 'K3QZ', displayName: 'Ann Lee', jwt: 'a.b', chatRoomId: 'room-1' }
  const open = (data: typeof meeting) =>
    page.evaluate(data => window.desktopBridge!.openMeetWindow(data), data)
  const windows = async () => Object.keys((await program.desktop()).windows).length
  await listen(page, 'meeting-ended')

  await open(meeting)
  const first = await program.window('meeting')
  // The token that opened it stays in no address.
  expect(new URL(first.url()).search).toBe('')
  await first.getByText('Meeting — K3QZ').waitFor()
  // A second one only brings the first forward.
  await open({ ...meeting, room: 'OTHER', chatRoomId: 'room-2' })
  await page.evaluate(() => window.desktopBridge!.closeMeetWindow())
  await expect.poll(() => heard(page)).toEqual([['meeting-ended', ended]])

  await expect.poll(windows).toBe(1)
  await expect.poll(() => first.isClosed()).toBe(true)
  await open(meeting)
  const second = await program.window('meeting')
  await second
    .evaluate(ended => {
      window.desktopBridge!.send('meeting-ended', ended)
      window.desktopBridge!.windowControl('close')
    }, ended)
    // The window may be gone before it has answered.
    .catch(() => {})
  await expect.poll(windows).toBe(1)
  // The answer comes after all that the host has sent to the page before.
  await page.evaluate(() => window.desktopBridge!.invoke('get-notifications'))
  expect(await heard(page)).toHaveLength(2)
})
