import dgram from 'node:dgram'
import { setTimeout as wait } from 'node:timers/promises'
import { bench } from '@/test/bench'
import { PlainMedia, WebRtcMedia } from '@/test/pbx/media'
import { MediaRelay } from './mediaRelay'
import { parseSdp } from './sdp'

const relay = new MediaRelay()

/** A call with a tone from both sides. */
async function startCall(id: string) {
  const pbx = new PlainMedia('127.0.0.1')
  const page = new WebRtcMedia()
  const { body: offer } = await pbx.getDescription()
  const { sdp, browserOffer } = await relay.answer(id, offer)
  await page.setDescription(browserOffer)
  const { body: answer } = await page.getDescription()
  await relay.browserAnswer(id, answer)
  await pbx.setDescription(sdp)
  return {
    id,
    pbx: pbx.sound,
    page: page.sound,
    /** Where the relay sends what it passes on. */
    ports: [
      parseSdp(offer).port!,
      ...[...answer.matchAll(/(\d+) typ host/g)].map(([, port]) => Number(port)),
    ],
    end() {
      pbx.close()
      page.close()
      relay.closeSession(id)
    },
  }
}

async function startCalls(count: number) {
  const calls = await Promise.all(Array.from({ length: count }, (_, number) => startCall(`call ${number}`)))
  // Until every page is connected its packets go nowhere.
  while (!calls.every(({ pbx, page }) => pbx.isHearing && page.isHearing)) await wait(20)
  return calls
}

/** Counts the packets of sound that this process sends to those ports, until the count is taken. */
function countSends(ports: ReadonlySet<number>): () => number {
  const { send } = dgram.Socket.prototype
  let sends = 0
  dgram.Socket.prototype.send = function (this: dgram.Socket, ...args: unknown[]) {
    const [packet, port] = args as [Buffer, number]
    // Version 2 and a sound's payload type: no keep-alive, no report.
    if (ports.has(port) && packet[0]! >> 6 === 2 && packet[1]! === 0) sends++
    return Reflect.apply(send, this, args)
  } as typeof send
  return () => {
    dgram.Socket.prototype.send = send
    return sends
  }
}

/** Twenty calls for 30 seconds: the packets that reach the relay, that it sends and that arrive. */
async function carryCalls() {
  const calls = await startCalls(20)
  const count = () => {
    const stats = calls.map(({ id }) => relay.stats(id)!)
    return {
      reached: stats.reduce((sum, { fromFs, fromBrowser }) => sum + fromFs + fromBrowser, 0),
      arrived: calls.reduce((sum, { pbx, page }) => sum + pbx.received + page.received, 0),
    }
  }
  const sends = countSends(new Set(calls.flatMap(({ ports }) => ports)))
  const before = count()
  await wait(30_000)
  for (const { pbx, page } of calls) for (const side of [pbx, page]) side.fallSilent()
  // What is still on its way.
  await wait(1000)
  const after = count()
  for (const { end } of calls) end()
  return { reached: after.reached - before.reached, arrived: after.arrived - before.arrived, sent: sends() }
}

let carried: ReturnType<typeof carryCalls> | undefined

bench('packets of a thousand that the relay loses, with 20 calls for 30 seconds', 1, async () => {
  carried ??= carryCalls()
  const { reached, arrived } = await carried
  return 1000 * (1 - arrived / reached)
})

bench('sends of the relay for each packet', 1, async () => {
  carried ??= carryCalls()
  const { reached, sent } = await carried
  return sent / reached
})

bench('silent packets in a minute of hold, 50 a second for each timer', 3001, async () => {
  const [call] = await startCalls(1)
  for (const direction of ['sendonly', 'sendrecv', 'inactive', 'sendonly'] as const) {
    relay.setLocalDirection(call!.id, direction)
  }
  const { received } = call!.pbx
  await wait(60_000)
  const silent = call!.pbx.received - received
  call!.end()
  return silent
})
