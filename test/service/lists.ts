import type { Exchange } from './webServer.ts'

type Asked = Pick<Exchange, 'query' | 'path' | 'accepts'>

/** Some services write the members of a list plain, some with the prefix "hydra:". */
type Prefix = '' | 'hydra:'

function collection(
  asked: Asked,
  records: unknown[],
  total: number,
  next: URLSearchParams | null,
  p: Prefix,
  previous: URLSearchParams | null = null,
) {
  return {
    '@context': '/api/contexts/Collection',
    '@id': asked.path,
    '@type': `${p}Collection`,
    [`${p}member`]: records,
    [`${p}totalItems`]: total,
    [`${p}view`]: {
      '@id': `${asked.path}?${asked.query}`,
      ...(previous && { [`${p}previous`]: `${asked.path}?${previous}` }),
      ...(next && { [`${p}next`]: `${asked.path}?${next}` }),
    },
  }
}

const sizeOf = ({ query }: Asked) => Number(query.get('itemsPerPage') ?? 30)

/** One page of a list, by `page` and `itemsPerPage`. */
export function paged(asked: Asked, records: readonly unknown[], prefix: Prefix = ''): object {
  const size = sizeOf(asked)
  const page = Number(asked.query.get('page') ?? 1)
  const at = (page: number) => {
    const query = new URLSearchParams(asked.query)
    query.set('page', String(page))
    return query
  }
  const members = records.slice((page - 1) * size, page * size)
  const next = page * size < records.length ? at(page + 1) : null
  return collection(asked, members, records.length, next, prefix, page > 1 ? at(page - 1) : null)
}

/** The same, but a bare list for those who do not ask for linked data. */
export function pagedIfLinked(asked: Asked, records: readonly unknown[]): object {
  return asked.accepts('application/ld+json') ? paged(asked, records, 'hydra:') : [...records]
}

interface Identified {
  id: number | string
}

/** One page of a list that is read from record to record: `order[id]` with `id[lt]`, `id[lte]` or `id[gt]`. */
export function byCursor(asked: Asked, records: readonly Identified[], prefix: Prefix = ''): object {
  const { query } = asked
  const size = sizeOf(asked)
  const isAscending = query.get('order[id]') === 'asc'
  const limit = (name: string) => {
    const value = query.get(`id[${name}]`)
    return value === null || typeof records[0]?.id === 'string' ? value : Number(value)
  }
  const [lt, lte, gt] = [limit('lt'), limit('lte'), limit('gt')]
  const found = records
    .filter(({ id }) => (lt === null || id < lt) && (lte === null || id <= lte) && (gt === null || id > gt))
    .sort((a, b) => (a.id < b.id === isAscending ? -1 : 1))
  const members = found.slice(0, size)
  const next = new URLSearchParams(query)
  next.delete('id[lte]')
  next.set(isAscending ? 'id[gt]' : 'id[lt]', String(members.at(-1)?.id))
  return collection(asked, members, found.length, found.length > size ? next : null, prefix)
}

/** One page of a list in its own order, which goes on after the record named by `id[lt]`. */
export function afterRecord(asked: Asked, records: readonly Identified[]): object {
  const size = sizeOf(asked)
  const start = 1 + records.findIndex(({ id }) => String(id) === asked.query.get('id[lt]'))
  const members = records.slice(start, start + size)
  const next = new URLSearchParams(asked.query)
  next.set('id[lt]', String(members.at(-1)?.id))
  return collection(asked, members, records.length, start + size < records.length ? next : null, '')
}

/** All values of a parameter, written once or as a list. */
export const values = (query: URLSearchParams, name: string): string[] => [
  ...query.getAll(name),
  ...query.getAll(`${name}[]`),
]

/** Whether a filter lets the value pass; a filter that is not set lets all pass. */
export function passes(query: URLSearchParams, name: string, ...candidates: unknown[]): boolean {
  const wanted = values(query, name)
  return wanted.length === 0 || candidates.some(candidate => wanted.includes(String(candidate)))
}

/** Puts a record at a position counted from 1 and numbers the others anew. */
export function moveTo<T extends { position: number }>(records: T[], record: T, position: number): void {
  records.sort((a, b) => a.position - b.position)
  records.splice(records.indexOf(record), 1)
  records.splice(Math.max(0, position - 1), 0, record)
  renumber(records)
}

export function renumber(records: { position: number }[]): void {
  for (const [index, record] of records.entries()) record.position = index + 1
}
