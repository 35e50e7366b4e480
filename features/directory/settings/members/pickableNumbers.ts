import { useEffect, useState } from 'react'
import { iriId, readAllPages } from '@/core/services/jsonLd'
import type { CompanyNumber, User } from '@/core/services/records'
import { companyNumbersApi } from '@/features/numbers/numbersClient'

const PAGE_SIZE = 100
const MAX_PAGES = 20

/** A company number that can be given to a member. */
const toPickable = ({ id, number, friendlyNumber, company }: CompanyNumber) => ({
  id,
  number,
  friendlyNumber: friendlyNumber ?? '',
  companyName: company?.name ?? '',
  companyUuid: company?.uuid ?? '',
})
export type PickableNumber = ReturnType<typeof toPickable>

export async function readFirstNumbers(): Promise<PickableNumber[]> {
  const { items } = await companyNumbersApi.list({ page: 1, itemsPerPage: PAGE_SIZE })
  return items.map(toPickable)
}

export async function readAllNumbers(): Promise<PickableNumber[]> {
  const readPage = (page: number) => companyNumbersApi.list({ page, itemsPerPage: PAGE_SIZE })
  return (await readAllPages(readPage, { maxPages: MAX_PAGES })).map(toPickable)
}

/** Missing while they are read; none after a failure. */
export function usePickableNumbers(read: () => Promise<PickableNumber[]>) {
  const [numbers, setNumbers] = useState<readonly PickableNumber[]>()
  useEffect(() => void read().then(setNumbers, () => setNumbers([])), [read])
  return numbers
}

/** Ids of the numbers that a member works with: they come as records or as references. */
export function numberIdsOf(member: User | undefined): readonly number[] {
  const ids = member?.numbers?.map(number => Number(typeof number === 'string' ? iriId(number) : number.id))
  return ids?.filter(Number.isInteger) ?? []
}

export function companiesOf(numbers: readonly PickableNumber[]) {
  const names = new Map(numbers.map(({ companyUuid, companyName }) => [companyUuid, companyName]))
  names.delete('')
  return [...names].map(([uuid, name]) => ({ uuid, name }))
}
