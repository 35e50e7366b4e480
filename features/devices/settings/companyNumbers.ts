import { iriId } from '@/core/services/jsonLd'
import { companyNumbersApi } from '@/features/numbers/numbersClient'

/** The numbers of the company, and who works with them. */
export async function loadCompanyNumbers() {
  return (await companyNumbersApi.all())
    .map(({ number, friendlyNumber, users }) => {
      const assigned = (users ?? []) as ({ id?: unknown; uuid?: unknown } | string | null)[]
      return {
        number,
        friendlyNumber: friendlyNumber || number,
        userIds: assigned.flatMap(user => {
          const id = typeof user === 'string' ? Number(iriId(user) ?? Number.NaN) : user?.id
          return typeof id === 'number' && Number.isInteger(id) ? id : []
        }),
        /** In lower case. */
        userUuids: assigned.flatMap(user => {
          const uuid = typeof user === 'string' ? undefined : user?.uuid
          return typeof uuid === 'string' ? uuid.toLowerCase() : []
        }),
      }
    })
    .toSorted((a, b) => a.friendlyNumber.localeCompare(b.friendlyNumber, undefined, { numeric: true }))
}
export type CompanyNumberOption = Awaited<ReturnType<typeof loadCompanyNumbers>>[number]
