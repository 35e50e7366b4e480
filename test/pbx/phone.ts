import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import net from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { answers, end, type Pbx, run, SIP_PORT } from './pbx.ts'

interface PhoneEvent {
  /** "CALL_INCOMING", "CALL_ESTABLISHED", "CALL_CLOSED", "CALL_DTMF_START", "TRANSFER" and so on. */
  type: string
  param?: string
  /** The line of this phone, and who is at the other end. */
  accountaor?: string
  peeruri?: string
  direction?: 'incoming' | 'outgoing'
  id?: string
}

/** A colleague's phone (baresip): it sends a 440 Hz tone and records what it hears. */
export interface Phone {
  readonly extension: string
  dial(number: string): Promise<void>
  /** Any of baresip's commands: "accept", "hangup", "hold", "resume", "sndcode" … */
  command(name: string, params?: string): Promise<string>
  /** The next event of that kind that no earlier call has taken. */
  next(type: string): Promise<PhoneEvent>
  /** Sound files of what was heard, 8 kHz; complete once the call has ended. */
  recordings(): string[]
  stop(): Promise<void>
}

interface PhoneOptions {
  /** Answers by itself unless told otherwise; a manual one takes "accept". */
  answerMode?: 'auto' | 'manual'
  codecs?: string
  /** More lines of the same phone; "uafind" chooses the one that dials. */
  others?: readonly string[]
}

export async function startPhone(
  { address }: Pbx,
  extension: string,
  { answerMode = 'auto', codecs = 'PCMU,PCMA', others = [] }: PhoneOptions = {},
): Promise<Phone> {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'marnu-phone-'))
  const recordingFolder = path.join(folder, 'rec')
  mkdirSync(recordingFolder)
  // Extensions are unique on a PBX, and so is its address.
  const controlPort = 20_000 + Number(extension)
  writeFileSync(path.join(folder, 'config'), configuration(address, controlPort, recordingFolder))
  writeFileSync(path.join(folder, 'contacts'), '')
  const account = (user: string) =>
    `<sip:${user}@${address};transport=udp>;auth_user=${user};auth_pass=secret;` +
    `outbound="sip:${address}:${SIP_PORT};transport=udp";answermode=${answerMode};regint=60;audio_codecs=${codecs}\n`
  writeFileSync(path.join(folder, 'accounts'), [extension, ...others].map(account).join(''))

  const baresip = run('baresip', ['-f', folder], folder)
  const control = await answers(baresip, async () => {
    const socket = net.connect(controlPort, address)
    await once(socket, 'connect')
    return socket
  })

  const events: PhoneEvent[] = []
  const waiting = new Set<() => void>()
  const replies = new Map<string, (data: string) => void>()
  let commands = 0
  readNetstrings(control, text => {
    const message = JSON.parse(text)
    if (message.event) {
      events.push(message)
      for (const look of [...waiting]) look()
    } else {
      replies.get(message.token)?.(message.data)
      replies.delete(message.token)
    }
  })

  const phone: Phone = {
    extension,

    async dial(number) {
      await phone.command('dial', `sip:${number}@${address}`)
    },

    command(name, params = '') {
      const token = String(++commands)
      const text = JSON.stringify({ command: name, params, token })
      const reply = new Promise<string>(resolve => replies.set(token, resolve))
      control.write(`${Buffer.byteLength(text)}:${text},`)
      return reply
    },

    next(type) {
      return new Promise(resolve => {
        const look = () => {
          const index = events.findIndex(event => event.type === type)
          if (index < 0) return
          waiting.delete(look)
          resolve(events.splice(index, 1)[0]!)
        }
        waiting.add(look)
        look()
      })
    },

    recordings: () =>
      readdirSync(recordingFolder)
        .filter(name => name.endsWith('-dec.wav'))
        .map(name => path.join(recordingFolder, name)),

    async stop() {
      control.destroy()
      await end(baresip)
      rmSync(folder, { recursive: true, force: true })
    },
  }

  // It may have registered before anybody listened.
  await answers(baresip, async () => {
    if (!events.some(event => event.type === 'REGISTER_OK') && !/OK/.test(await phone.command('reginfo'))) {
      throw new Error('not registered yet')
    }
  })
  return phone
}

function configuration(address: string, controlPort: number, recordingFolder: string): string {
  return `module_path /usr/lib/baresip/modules
sip_listen ${address}:0
net_interface ${address}
audio_source ausine,440
audio_player aubridge,sink
audio_alert aubridge,alert
ausrc_srate 48000
ausrc_channels 2
auplay_srate 8000
auplay_channels 1
rtp_ports 20000-29999
snd_path ${recordingFolder}
ctrl_tcp_listen ${address}:${controlPort}
module g711.so
module opus.so
module g722.so
module ausine.so
module aubridge.so
module sndfile.so
module_tmp uuid.so
module_tmp account.so
module_app menu.so
module_app ctrl_tcp.so
`
}

/** "5:hello," and so on, cut anywhere. */
function readNetstrings(socket: net.Socket, onText: (text: string) => void): void {
  let buffer = Buffer.alloc(0)
  socket.on('error', () => {})
  socket.on('data', chunk => {
    buffer = Buffer.concat([buffer, chunk])
    for (;;) {
      const colon = buffer.indexOf(':')
      const length = Number(buffer.toString('latin1', 0, colon))
      if (colon < 0 || buffer.length < colon + length + 2) return
      onText(buffer.toString('utf8', colon + 1, colon + 1 + length))
      buffer = buffer.subarray(colon + length + 2)
    }
  })
}
