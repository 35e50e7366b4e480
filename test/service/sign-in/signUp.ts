import type { Directory, Member } from '../directory.ts'
import { type Body, Refusal, type WebServer } from '../webServer.ts'

/** What is known so far of somebody who signs up. */
type Applicant = Body

/** Where each step leads. The last one leads nowhere: the account is there. */
const nextSteps: Record<string, string | ((body: Body) => string)> = {
  email: 'account_type',
  'account-type': ({ accountType }) => (accountType === 'business' ? 'business_profile' : 'personal_usage'),
  'business-profile': 'phone_start',
  'personal-usage': 'phone_start',
  company: 'phone_start',
  'phone-start': 'phone_verify',
}

/** Accounts that come into being step by step. */
export class SignUp {
  /** Told of the code that checks the phone. */
  onSent = (_to: string, _code: string) => {}
  readonly #directory: Directory
  readonly #applicants = new Map<string, Applicant>()

  constructor(directory: Directory) {
    this.#directory = directory
  }

  /** Answers the token for the first step. */
  begin(applicant: Applicant): string {
    const token = crypto.randomUUID()
    this.#applicants.set(token, applicant)
    return token
  }

  codeFor(token: string): string | undefined {
    return this.#applicants.get(token)?.sentCode
  }

  serve(web: WebServer): void {
    web.onOpen('POST /api/registration/email', ({ body: { email, password } }) => {
      if (this.#directory.people.some(member => member.email === email)) {
        throw new Refusal(422, 'This email is already in use.')
      }
      return { registrationToken: this.begin({ email, password }), nextStep: nextSteps.email }
    })
    // Its token is that of the invitation.
    web.onOpen('POST /api/registration/accept-invite', ({ body }) => {
      const { registrationToken, firstName, lastName, password } = body
      const guest = this.#directory.people.find(one => one.uuid === registrationToken && !one.isVerified)
      if (!guest) throw new Refusal(404, 'This invitation is no longer valid.')
      Object.assign(guest, { firstName, lastName, password, isVerified: true } satisfies Partial<Member>)
      return {}
    })
    web.onOpen('POST /api/registration/:step', ({ params: { step = '' }, body }) => {
      const { registrationToken, ...fields } = body
      const applicant = this.#applicants.get(registrationToken)
      if (!applicant) throw new Refusal(401, 'Your sign-up has expired. Start again.')
      if (step === 'phone-verify') return this.#finish(registrationToken, applicant, fields.code)

      const next = nextSteps[step]
      if (!next) throw new Refusal(404, 'There is no such step.')
      Object.assign(applicant, fields)
      if (step === 'phone-start') {
        applicant.sentCode = String(Date.now()).slice(-6)
        this.onSent(`+${fields.phone}`, applicant.sentCode)
      }
      this.#applicants.delete(registrationToken)
      const nextStep = typeof next === 'string' ? next : next(fields)
      return { registrationToken: this.begin(applicant), nextStep }
    })
  }

  #finish(token: string, applicant: Applicant, code: unknown) {
    if (code !== applicant.sentCode) throw new Refusal(422, 'That code is not right.')
    this.#applicants.delete(token)
    const { email = `${token}@example.net`, password, firstName, lastName } = applicant
    this.#directory.join({ email, firstName, lastName, ...(password && { password }) })
    return {}
  }
}
