import { type NumberRecord, newNumber } from './companies.ts'
import { type Directory, find, named, requireAdministrator } from './directory.ts'
import { pagedIfLinked, passes } from './lists.ts'
import { type Exchange, notFound, Refusal, type WebServer } from './webServer.ts'

const digits = (number: unknown) => String(number ?? '').replace(/\D/g, '')

/** The numbers of the companies: who uses them, what they are called, and where new ones come from. */
export class Numbers {
  readonly #directory: Directory
  /** Somebody else was faster. */
  readonly #taken = new Set<string>()

  constructor(directory: Directory) {
    this.#directory = directory
  }

  serve(web: WebServer): void {
    const directory = this.#directory
    const list = (exchange: Exchange) => {
      const { query, user } = exchange
      const search = query.get('search')?.toLowerCase() ?? ''
      const found = directory.numbers.filter(number => {
        const company = directory.companiesOf(user).find(({ id }) => id === number.companyId)
        const text = `${number.number} ${number.friendlyNumber} ${number.label ?? ''}`.toLowerCase()
        return company && text.includes(search) && passes(query, 'company', company.id, company.uuid)
      })
      return pagedIfLinked(exchange, found.map(this.#record))
    }
    web.on('GET /api/numbers', list)
    web.on('GET /api/numbers/all', list)

    const change = (route: string, act: (number: NumberRecord, exchange: Exchange) => void) =>
      web.on(route, exchange => {
        requireAdministrator(exchange.user)
        const number = find(directory.numbers, exchange.params.id)
        act(number, exchange)
        return this.#record(number)
      })
    change('PATCH /api/numbers/:id', (number, { body: { label } }) => {
      number.label = label
    })
    change('POST /api/numbers/:id/cnam', (number, { body: { name } }) => {
      // Networks show it in capitals.
      number.cnam = name?.toUpperCase() ?? null
    })
    change('POST /api/numbers/:id/assign-to-company/:company', (number, { params: { company } }) => {
      number.companyId = Number(company)
    })
    change('POST /api/numbers/:id/update_users', (number, { body, afterwards }) => {
      for (const [change, ids] of Object.entries(body)) {
        for (const id of ids) directory.assign(directory.member(id), { [change]: [number.id] }, afterwards)
      }
    })
    this.#servePurchase(web)
  }

  #servePurchase(web: WebServer): void {
    const directory = this.#directory
    web.on('GET /api/telnyx/available_phone_numbers', ({ query }) => {
      const filter = (name: string) => query.get(`filter${name}`) ?? ''
      const area = filter('[national_destination_code]') || '312'
      if (!/^\d{3}$/.test(area)) throw new Refusal(400, 'An area code has three digits.')
      const offered = Array.from({ length: 80 }, (_, index) => `${area}55502${10 + index}`)
        .filter(number => !directory.numbers.some(known => known.number === `1${number}`))
        .filter(number => !this.#taken.has(`1${number}`))
        .filter(
          number =>
            number.startsWith(filter('[phone_number][starts_with]')) &&
            number.endsWith(filter('[phone_number][ends_with]')) &&
            number.includes(filter('[phone_number][contains]')),
        )
      return offered.slice(0, Number(filter('[limit]'))).map((number, index) => ({
        phoneNumber: `+1${number}`,
        phoneNumberType: filter('[phone_number_type]'),
        locality: filter('[locality]') || 'CHICAGO HEIGHTS',
        state: filter('[administrative_area]') || 'IL',
        countryCode: filter('[country_code]'),
        features:
          index % 3 === 0
            ? ['voice', 'sms', 'mms', 'hd_voice', 'emergency', 'fax', 'international_sms']
            : ['voice', 'sms', ''],
      }))
    })
    web.on('POST /api/telnyx/purchase', ({ user, body }) => {
      requireAdministrator(user)
      const numbers: string[] = body.phoneNumbers.map(digits)
      // Whoever first takes a whole list comes too late for its last number.
      if (numbers.length >= 10 && this.#taken.size === 0) this.#taken.add(numbers.at(-1)!)
      const late = numbers.find(number => this.#taken.has(number))
      if (late) throw new Refusal(409, `The number +${late} is no longer available.`)
      const bought = numbers.map((number, index) =>
        newNumber(100 + directory.numbers.length + index, number.slice(1), {
          companyId: directory.companiesOf(user)[0]!.id,
          hasCallFlow: false,
        }),
      )
      directory.numbers.push(...bought)
      return bought.map(this.#record)
    })
  }

  /** How the PBX treats calls of a number. */
  serveCallFlows(web: WebServer): void {
    const flows = new Map<number, object>()
    const flowOf = (number: NumberRecord | undefined) => {
      if (!number?.hasCallFlow) throw notFound()
      const { id } = number
      return { '@id': `/api/call_flows/${id}`, id, recordCallAutomatically: id === 1, ...flows.get(id) }
    }
    web.on('GET /api/call_flows/by-number/:number', ({ params: { number } }) =>
      flowOf(this.#directory.numbers.find(known => known.number === number)),
    )
    web.on('PATCH /api/call_flows/:id', ({ user, params: { id }, body }) => {
      requireAdministrator(user)
      const number = find(this.#directory.numbers, id)
      flows.set(number.id, { ...flows.get(number.id), ...body })
      return flowOf(number)
    })
  }

  readonly #record = (number: NumberRecord) => {
    const { companyId, isBrief, hasCallFlow: _, ...fields } = number
    const users = this.#directory.people.filter(({ numberIds }) => numberIds.includes(number.id))
    return {
      ...fields,
      company: isBrief ? `/api/companies/${companyId}` : this.#directory.companyOf(number),
      users: isBrief ? users.map(({ id }) => `/api/users/${id}`) : users.map(named),
    }
  }
}

/** The editor is a page of the service: this one tells what reached it. */
export function serveCallFlowEditor(web: WebServer): void {
  const page = `<!doctype html><meta charset="utf-8"><title>Call flow</title>
<body style="font: 14px system-ui; margin: 32px; color-scheme: light dark">
<h1>Call flow of <span id="number"></span></h1>
<p>Messages that reached this page:</p><ol id="messages"></ol>
<script>
  number.textContent = new URLSearchParams(location.search).get('number')
  addEventListener('message', ({ data, origin }) => {
    const line = document.createElement('li')
    line.textContent = data.type + ' of ' + String(data.token).length + ' characters from ' + origin
    messages.append(line)
  })
</script>`
  web.onOpen('GET /', () => new Blob([page], { type: 'text/html' }))
}
