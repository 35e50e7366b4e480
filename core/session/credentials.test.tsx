import { createStore, entries } from 'idb-keyval'
import { expect, it } from 'vitest'
import { credentials } from './credentials'

it('keeps a browser’s credentials sealed, and the last word of several writes', async () => {
  void credentials.write('marnu-test', 'first-secret')
  void credentials.remove('marnu-test')
  void credentials.write('marnu-test', 'last-secret')
  expect(await credentials.read('marnu-test')).toBe('last-secret')

  const kept = await entries(createStore('marnu-credentials', 'entries'))
  const bytes = kept.flatMap(([, value]) =>
    value.bytes ? [new TextDecoder('latin1').decode(value.bytes)] : [],
  )
  expect(bytes.join()).not.toContain('secret')
  const key = kept.find(([name]) => name === 'key')?.[1] as CryptoKey
  await expect(crypto.subtle.exportKey('raw', key)).rejects.toThrow()

  await credentials.remove('marnu-test')
  expect(await credentials.read('marnu-test')).toBeNull()
})
