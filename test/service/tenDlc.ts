/*
 * Answers the routes through which administrators register brands and campaigns for texting in the
 * US and assign numbers to the campaigns. Each route under a company goes through #brandsOf, which
 * checks the user and hands out the company's live array; #brand and #campaign narrow that down by
 * externalId. Handlers change these objects in place, so no separate saving step exists. Nothing
 * advances by itself: a pending brand or campaign moves on only when its refresh route is called.
 */
import type { Directory, Member } from './directory.ts'
import { requireAdministrator } from './directory.ts'
import { type Body, invalid, notFound, Refusal, type WebServer } from './webServer.ts'

/**
 * Details default to an empty object, so entries built here have all three fields.
 */
const entry = (code: string, displayName: string, details: object = {}) => ({ code, displayName, details })
const sub = { validSubUsecase: true }

/**
 * Keyed by the last part of the enums path. Two entries are written out by hand to lack fields,
 * one its code and the other its name and details, so a reader of these lists must cope with gaps.
 */
const enums: Record<string, object[]> = {
  entityType: [
    entry('PRIVATE_PROFIT', 'Private company'),
    entry('PUBLIC_PROFIT', 'Publicly traded company'),
    entry('NON_PROFIT', 'Non-profit organization'),
    { displayName: 'One without a code' },
  ],
  vertical: [entry('RETAIL', 'Retail'), entry('TRANSPORTATION', 'Transport'), { code: 'HEALTHCARE' }],
  usecase: [
    entry('MIXED', 'Mixed', { minSubUsecases: 2, maxSubUsecases: 5 }),
    entry('ACCOUNT_NOTIFICATION', 'Account notifications', sub),
    entry('CUSTOMER_CARE', 'Customer care', sub),
    entry('DELIVERY_NOTIFICATION', 'Delivery notifications', sub),
    entry('FRAUD_ALERT', 'Fraud alerts', sub),
    entry('MARKETING', 'Marketing', sub),
    entry('POLLING_VOTING', 'Polls', sub),
    entry('EMERGENCY', 'Emergency'),
  ],
}

interface Campaign {
  id: number
  externalId: string
  status: string
  /**
   * With no numbers assigned this is an empty array, not an empty object. Otherwise the keys are
   * numbers without the leading plus.
   */
  campaignData: { usecase: string; assignedNumbers: Record<string, string> | [] }
}

interface Brand {
  id: number
  /**
   * A brand with null here cannot be reached by the routes for a single brand, which compare this
   * field with a text from the path.
   */
  externalId: string | null
  status: string
  brandData: Body
  campaigns: Campaign[]
}

/** Carriers take texts of every number of the company but this. */
export const REFUSED_NUMBER = '+12125550140'

/** The businesses and campaigns that are registered with the US carriers. */
export class TenDlc {
  readonly #directory: Directory
  /**
   * Starts above the ids given below and serves brands and campaigns alike: a new brand gets 11
   * and BNEW11, and a campaign after it 12 and CNEW12.
   */
  #lastId = 10
  /** Those of the administrator's first company; the others start with none. */
  readonly #brands = new Map<number, Brand[]>([
    [
      1,
      [
        {
          id: 1,
          externalId: 'BLARKFD',
          status: 'OK',
          brandData: { displayName: 'Larkfield Supply', identityStatus: 'VERIFIED' },
          campaigns: [
            {
              id: 1,
              externalId: 'CDELIV1',
              status: 'TCR_ACCEPTED',
              campaignData: {
                usecase: 'DELIVERY_NOTIFICATION',
                assignedNumbers: { '14155550100': 'ASSIGNED' },
              },
            },
          ],
        },
        {
          id: 2,
          externalId: 'BOUTLET',
          status: 'REGISTRATION_PENDING',
          brandData: { displayName: 'Larkfield Outlet', identityStatus: 'PENDING' },
          campaigns: [],
        },
        {
          id: 3,
          externalId: null,
          status: 'REGISTRATION_FAILED',
          brandData: { companyName: 'Larkfield Rentals LLC' },
          campaigns: [],
        },
      ],
    ],
  ])

  constructor(directory: Directory) {
    this.#directory = directory
  }

  serve(web: WebServer): void {
    // An unknown name gives an empty list, not an error.
    web.on('GET /api/telnyx/10dlc/enums/:name', ({ params: { name = '' } }) => enums[name] ?? [])
    const brands = '/api/companies/:company/telnyx/brands'
    const campaigns = '/api/companies/:company/telnyx/campaigns'

    web.on(`GET ${brands}`, ({ user, params }) => this.#brandsOf(user, params.company).map(this.#brandRecord))
    web.on(`POST ${brands}`, ({ user, params, body }) => {
      const known = this.#brandsOf(user, params.company)
      // Asks only for at least one digit in each field, so a missing or purely alphabetic value
      // fails. Both fields are checked before refusing, so one answer can report both.
      const wrong = ['ein', 'postalCode'].filter(name => !/\d/.test(body[name] ?? ''))
      if (wrong.length > 0) {
        const violations = wrong.map(propertyPath => ({ propertyPath, message: 'This value is not valid.' }))
        throw new Refusal(422, { violations })
      }
      const id = ++this.#lastId
      // The status follows the spread, so a value sent by the client cannot replace it.
      const brandData = { ...body, identityStatus: 'PENDING' }
      const brand = { id, externalId: `BNEW${id}`, status: 'OK', brandData, campaigns: [] }
      // This is the array kept for the company, so pushing to it is all the storing there is.
      known.push(brand)
      return this.#brandRecord(brand)
    })
    web.on(`POST ${brands}/:brand/refresh`, ({ user, params }) => {
      const brand = this.#brand(user, params)
      brand.brandData.identityStatus = 'VERIFIED'
      return this.#brandRecord(brand)
    })
    web.on(`DELETE ${brands}/:brand`, ({ user, params }) => {
      const known = this.#brandsOf(user, params.company)
      // An unknown brand throws while the arguments are worked out, before splice runs, so the
      // index is never -1 and no other brand is removed by mistake.
      known.splice(known.indexOf(this.#brand(user, params)), 1)
    })
    web.on(`GET ${brands}/:brand/usecases/:usecase`, ({ user, params }) => {
      // Called for its checks alone: it throws if the user may not see the company or the brand
      // does not exist.
      this.#brand(user, params)
      if (params.usecase === 'EMERGENCY') throw new Refusal(422, 'This use needs a special approval.')
      // The carriers differ in shape on purpose of coverage: one has rates per minute, one a tier
      // and a daily cap, and one that does not qualify has neither.
      return {
        monthlyFee: 10,
        quarterlyFee: null,
        annualFee: 100,
        carriers: [
          { carrier: 'Northern Mobile', mnoId: 1, qualify: true, mnoReview: false, smsTpm: 240, mmsTpm: 150 },
          {
            carrier: 'Coastal Wireless',
            mnoId: 2,
            qualify: true,
            mnoReview: true,
            brandTier: 'LOW',
            brandDailyCap: 2000,
          },
          { carrier: 'Prairie Cell', mnoId: 3, qualify: false },
        ],
      }
    })

    web.on(`GET ${brands}/:brand/campaigns`, ({ user, params }) => this.#brand(user, params).campaigns)
    web.on(`POST ${brands}/:brand/campaigns`, ({ user, params, body }) => {
      const brand = this.#brand(user, params)
      // A description of 39 characters is refused and one of 40 accepted.
      if (body.description.length < 40) throw invalid('description', 'This value is too short.')
      const id = ++this.#lastId
      // A new campaign starts without numbers whatever the body says, because the empty list comes
      // after the spread.
      const campaignData = { ...body, usecase: body.usecase, assignedNumbers: [] as [] }
      const campaign = { id, externalId: `CNEW${id}`, status: 'TCR_PENDING', campaignData }
      brand.campaigns.push(campaign)
      return campaign
    })
    // Object.assign returns the kept campaign itself, so the stored status and the answer change
    // together.
    web.on(`POST ${campaigns}/:campaign/refresh`, ({ user, params }) =>
      Object.assign(this.#campaign(user, params).campaign, { status: 'TCR_ACCEPTED' }),
    )
    web.on(`DELETE ${campaigns}/:campaign`, ({ user, params }) => {
      // The brand is needed as well, since the campaign has to be taken out of that brand's own
      // array.
      const { brand, campaign } = this.#campaign(user, params)
      brand.campaigns.splice(brand.campaigns.indexOf(campaign), 1)
    })
    web.on(`POST ${campaigns}/:campaign/numbers`, ({ user, params, body }) => {
      const { campaignData } = this.#campaign(user, params).campaign
      // One refused number does not stop the rest: the others are assigned, and the refused one
      // comes back under failed.
      const assigned = body.phoneNumbers.filter((number: string) => number !== REFUSED_NUMBER)
      // Cuts off the plus, so "+14155550100" is stored under "14155550100", while the answer keeps
      // the number as it was sent.
      const names = Object.fromEntries(assigned.map((number: string) => [number.slice(1), 'ASSIGNED']))
      // Earlier assignments stay. Spreading the empty array adds no keys, so both forms of the
      // field can be merged this way.
      const all = { ...campaignData.assignedNumbers, ...names }
      // Returns to the empty array if there is still nothing, as when the refused number was the
      // only one sent.
      campaignData.assignedNumbers = Object.keys(all).length > 0 ? all : []
      const failed = body.phoneNumbers
        .filter((number: string) => number === REFUSED_NUMBER)
        .map((phoneNumber: string) => ({ phoneNumber, error: 'The carriers refuse texts of this number.' }))
      return { assigned, failed }
    })
  }

  #brandsOf(user: Member, company = ''): Brand[] {
    requireAdministrator(user)
    const id = Number(company)
    if (!this.#directory.companiesOf(user).some(company => company.id === id)) throw new Refusal(403, {})
    const brands = this.#brands.get(id) ?? []
    // Stores the array even when it was just made. Otherwise the first brand pushed for a company
    // without any would be lost with it.
    this.#brands.set(id, brands)
    return brands
  }

  #brand(user: Member, { company, brand: id }: Record<string, string>): Brand {
    // Compares the externalId, not the numeric id, although the path parameter is called brand.
    const brand = this.#brandsOf(user, company).find(({ externalId }) => externalId === id)
    if (!brand) throw notFound()
    return brand
  }

  #campaign(user: Member, { company, campaign: id }: Record<string, string>) {
    // Campaign paths do not name a brand, so all brands of the company are searched. The owner is
    // returned along with the campaign for the sake of deletion.
    for (const brand of this.#brandsOf(user, company)) {
      const campaign = brand.campaigns.find(({ externalId }) => externalId === id)
      if (campaign) return { brand, campaign }
    }
    throw notFound()
  }

  /**
   * Leaves out the campaigns, which have a route of their own. It makes a copy and does not use
   * this, so it can be passed straight to map.
   */
  readonly #brandRecord = ({ campaigns: _, ...brand }: Brand) => brand
}
