import { readFile, rm } from 'node:fs/promises'
import { replaceFile } from './replaceFile'

interface Cipher {
  encryptString(text: string): Buffer
  decryptString(sealed: Buffer): string
}

interface Sealed {
  by: 'keyring' | 'file'
  value: string
}

interface Protection {
  keyring: Cipher & { isEncryptionAvailable(): boolean }
  /** Takes the place of a keyring where the system has none. */
  file: Cipher
}

/** Keeps encrypted texts by key in one file, which only this account can read. */
export function createCredentialStore(file: string, protection: Protection) {
  let loading: Promise<Map<string, Sealed>> | undefined
  let writing: Promise<void> = Promise.resolve()

  function entries() {
    loading ??= readEntries(file)
    return loading
  }

  async function save(): Promise<void> {
    const mine = writing
      .catch(() => {})
      .then(async () => replaceFile(file, JSON.stringify(Object.fromEntries(await entries())), 0o600))
    writing = mine
    await mine
  }

  return {
    async read(key: string): Promise<string | null> {
      const sealed = (await entries()).get(key)
      return sealed ? protection[sealed.by].decryptString(Buffer.from(sealed.value, 'base64')) : null
    },

    async write(key: string, text: string): Promise<void> {
      const by = protection.keyring.isEncryptionAvailable() ? 'keyring' : 'file'
      const value = protection[by].encryptString(text).toString('base64')
      ;(await entries()).set(key, { by, value })
      await save()
    },

    async remove(key: string): Promise<void> {
      if (!(await entries()).delete(key)) return
      // Better without all of them than signed in again after a sign-out: a full disk takes no new file.
      await save().catch(() => rm(file, { force: true }))
    },
  }
}

async function readEntries(file: string): Promise<Map<string, Sealed>> {
  try {
    return new Map(Object.entries<Sealed>(JSON.parse(await readFile(file, 'utf8'))))
  } catch (error) {
    // A damaged file costs a sign-in, no more.
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') {
      console.error('Failed to read the credentials:', (error as Error).name)
    }
    return new Map()
  }
}
