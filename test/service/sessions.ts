import { randomUUID } from 'node:crypto'
import type { Member } from './directory.ts'

export interface Tokens {
  token: string
  shortToken: string
}

interface Grant {
  member: Member
  expiresAt: number
}

/** The tokens handed out so far. Each runs out by itself; an expired one can still be renewed. */
export class Sessions {
  readonly #grants = new Map<string, Grant>()
  readonly #lifetime: number

  constructor(lifetime: number) {
    this.#lifetime = lifetime
  }

  /** Every token that was ever handed out. */
  get tokens(): string[] {
    return [...this.#grants.keys()]
  }

  open(member: Member): Tokens {
    return { token: this.#grant(member, 'access'), shortToken: this.#grant(member, 'short') }
  }

  /** New tokens for the holder of an old one; null for a stranger. */
  renew(token: string | null): Tokens | null {
    const grant = this.#grants.get(token ?? '')
    return grant ? this.open(grant.member) : null
  }

  userOf(token: string | null): Member | null {
    const grant = this.#grants.get(token ?? '')
    return grant && grant.expiresAt > Date.now() ? grant.member : null
  }

  /** Lets every token run out now. The program has to renew its session. */
  expireAll(): void {
    for (const grant of this.#grants.values()) grant.expiresAt = 0
  }

  /** Forgets every token: renewing is refused too. */
  revokeAll(): void {
    this.#grants.clear()
  }

  #grant(member: Member, kind: string): string {
    const token = `${kind}-${randomUUID()}`
    this.#grants.set(token, { member, expiresAt: Date.now() + this.#lifetime })
    return token
  }
}
