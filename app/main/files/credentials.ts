import path from 'node:path'
import { app, safeStorage } from 'electron'
import { onRequest } from '../messages'
import { createCredentialStore } from './credentialStore'
import { createFileCipher } from './fileCipher'

/** Tokens and passwords of the pages, under the protection of the system's keyring. */
export function registerCredentialRequests(): void {
  const folder = app.getPath('userData')
  const store = createCredentialStore(path.join(folder, 'credentials.json'), {
    keyring: safeStorage,
    file: createFileCipher(path.join(folder, 'credentials.key')),
  })

  onRequest('read-credential', key => (isKey(key) ? store.read(key) : null))
  onRequest('write-credential', async entry => {
    const { key, value } = (entry ?? {}) as Record<string, unknown>
    if (!isKey(key) || typeof value !== 'string') throw new Error('Invalid credential')
    await store.write(key, value)
    return undefined
  })
  onRequest('remove-credential', async key => {
    if (isKey(key)) await store.remove(key)
    return undefined
  })
}

function isKey(value: unknown): value is string {
  return typeof value === 'string' && /^[\w:-]{1,100}$/.test(value)
}
