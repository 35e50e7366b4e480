/** A list as the services send it, whole and without a next page. */
export function mockCollection<T>(list: readonly T[]) {
  return {
    '@context': '/api/contexts/Collection',
    '@id': '/api/mock',
    '@type': 'hydra:Collection',
    member: list,
    totalItems: list.length,
    'hydra:member': list,
    'hydra:totalItems': list.length,
  }
}
