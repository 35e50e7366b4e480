import { createHmac, randomBytes, randomInt } from 'node:crypto'
import type { Member } from '../directory.ts'
import { notFound, Refusal } from '../webServer.ts'

type MethodType = 'totp' | 'sms' | 'email'

interface Method {
  id: string
  type: MethodType
  isPrimary: boolean
  hint: string | null
}

interface Account {
  policy: 'off' | 'optional' | 'required'
  methods: Method[]
  recoveryCodes: string[]
  /** The key of the authenticator app. */
  secret: Buffer
}

const RESEND_AFTER = 60_000

export const refusal = (status: number, error: string, detail: string) =>
  new Refusal(status, { error, detail })

/** The members' second factors, and the codes sent to them. */
export class SecondFactors {
  /** Told of each code that leaves. */
  onSent = (_to: string, _code: string) => {}
  readonly #accounts = new Map<string, Account>()
  readonly #sent = new Map<string, { code: string; at: number }>()

  of(member: Member): Account {
    const known = this.#accounts.get(member.uuid)
    if (known) return known
    const account: Account = { policy: 'optional', methods: [], recoveryCodes: [], secret: randomBytes(20) }
    this.#accounts.set(member.uuid, account)
    return account
  }

  overview(member: Member) {
    const { policy, methods, recoveryCodes } = this.of(member)
    return { policy, methods, recoveryCodesRemaining: recoveryCodes.length }
  }

  add(member: Member, type: MethodType, hint: string | null = null): void {
    const { methods } = this.of(member)
    methods.push({ id: crypto.randomUUID(), type, isPrimary: methods.length === 0, hint })
  }

  renewRecoveryCodes(member: Member): string[] {
    const part = () => randomBytes(2).toString('hex')
    const codes = Array.from({ length: 10 }, () => `${part()}-${part()}`)
    this.of(member).recoveryCodes = codes
    return [...codes]
  }

  /** The code that is good now: the last one sent, or what the app shows. */
  code(member: Member, type: string): string | undefined {
    if (type === 'totp') return appCode(this.of(member).secret)
    return this.#sent.get(`${member.uuid} ${type}`)?.code
  }

  send(
    member: Member,
    type: string,
    to = this.of(member).methods.find(one => one.type === type)?.hint,
  ): void {
    if (type !== 'sms' && type !== 'email') throw refusal(400, 'invalid_method', 'No code is sent for that.')
    const key = `${member.uuid} ${type}`
    if (Date.now() - (this.#sent.get(key)?.at ?? 0) < RESEND_AFTER) {
      throw refusal(429, 'resend_too_soon', 'Wait a minute before you ask for another code.')
    }
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    this.#sent.set(key, { code, at: Date.now() })
    this.onSent(to ?? member.email, code)
  }

  /** Each code works once. */
  confirm(member: Member, type: string, code: string): void {
    const { recoveryCodes } = this.of(member)
    const index = type === 'recovery' ? recoveryCodes.indexOf(code) : -1
    if (index < 0 && (!code || code !== this.code(member, type))) {
      throw refusal(422, 'invalid_code', 'That code is not right. Check it and try again.')
    }
    if (index >= 0) recoveryCodes.splice(index, 1)
    this.#sent.delete(`${member.uuid} ${type}`)
  }

  startSetup(member: Member, type: MethodType, phone?: string) {
    if (type === 'totp') {
      const secret = base32(this.of(member).secret)
      return { secret, otpauthUri: `otpauth://totp/Marnu:${member.email}?secret=${secret}&issuer=Marnu` }
    }
    const hint = type === 'sms' ? `+${phone}` : member.email
    // Asked for again, also for another number.
    this.#sent.delete(`${member.uuid} ${type}`)
    this.send(member, type, hint)
    return { hint }
  }

  confirmSetup(member: Member, type: MethodType, code: string) {
    this.confirm(member, type, code)
    const isFirst = this.of(member).methods.length === 0
    this.add(member, type, type === 'totp' ? null : type === 'sms' ? 'your phone' : member.email)
    const codes = isFirst && { recoveryCodes: this.renewRecoveryCodes(member) }
    return { ...this.overview(member), ...codes }
  }

  setPrimary(member: Member, id: string | undefined): void {
    const { methods } = this.of(member)
    if (!methods.some(method => method.id === id)) throw notFound()
    for (const method of methods) method.isPrimary = method.id === id
  }

  remove(member: Member, id: string | undefined): void {
    const account = this.of(member)
    account.methods = account.methods.filter(method => method.id !== id)
    if (account.methods.length === 0) account.recoveryCodes = []
    else if (!account.methods.some(method => method.isPrimary)) account.methods[0]!.isPrimary = true
  }
}

/** What an authenticator app shows in this half minute. */
function appCode(secret: Buffer): string {
  const time = Buffer.alloc(8)
  time.writeBigUInt64BE(BigInt(Math.floor(Date.now() / 30_000)))
  const digest = createHmac('sha1', secret).update(time).digest()
  const number = digest.readUInt32BE(digest.at(-1)! & 15) & 0x7fffffff
  return String(number % 1_000_000).padStart(6, '0')
}

function base32(bytes: Buffer): string {
  const bits = [...bytes].map(byte => byte.toString(2).padStart(8, '0')).join('')
  const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
  return (bits.match(/.{5}/g) ?? []).map(five => letters[Number.parseInt(five, 2)]).join('')
}
