import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { createCredentialStore } from './credentialStore'
import { createFileCipher } from './fileCipher'

const folder = mkdtempSync(path.join(tmpdir(), 'credentials-'))
afterAll(() => rmSync(folder, { recursive: true }))

function open({ hasKeyring = false } = {}) {
  const keyring = {
    isEncryptionAvailable: () => hasKeyring,
    encryptString: (text: string) => Buffer.from([...text].reverse().join('')),
    decryptString: (sealed: Buffer) => [...sealed.toString()].reverse().join(''),
  }
  const file = createFileCipher(path.join(folder, 'key'))
  return createCredentialStore(path.join(folder, 'credentials.json'), { keyring, file })
}

it('keeps secrets over restarts, encrypted and for this account alone', async () => {
  const first = open()
  await Promise.all([first.write('marnu-auth', 'secret-token'), first.write('other', 'é')])
  await open({ hasKeyring: true }).write('later', 'from the keyring')

  const again = open()
  expect(await again.read('marnu-auth')).toBe('secret-token')
  expect(await again.read('other')).toBe('é')
  expect(await again.read('later')).toBe('from the keyring')
  expect(await again.read('constructor')).toBeNull()

  for (const name of readdirSync(folder)) {
    expect(readFileSync(path.join(folder, name), 'utf8')).not.toContain('secret-token')
    expect(statSync(path.join(folder, name)).mode & 0o077).toBe(0)
  }
})

it('forgets what a sign-out removes, also while a write is under way', async () => {
  const store = open()
  await Promise.all([store.write('marnu-auth', 'token'), store.remove('marnu-auth')])
  expect(await open().read('marnu-auth')).toBeNull()
})

it('keeps secrets again once a disk that was full has room', async () => {
  // The key was to be written, and only its file could be made.
  writeFileSync(path.join(folder, 'key'), '', { mode: 0o600 })
  await open().write('marnu-auth', 'token')
  expect(await open().read('marnu-auth')).toBe('token')
})
