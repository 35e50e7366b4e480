import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'

const KEY_BYTES = 32

/** Encrypts with a key in a file that only this account can read, for systems without a keyring. */
export function createFileCipher(keyFile: string) {
  let known: Buffer | undefined

  function key(): Buffer {
    known ??= readKey(keyFile) ?? createKey(keyFile)
    return known
  }

  return {
    encryptString(text: string): Buffer {
      const nonce = randomBytes(12)
      const cipher = createCipheriv('aes-256-gcm', key(), nonce)
      const secret = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([nonce, cipher.getAuthTag(), secret])
    },

    decryptString(sealed: Buffer): string {
      const decipher = createDecipheriv('aes-256-gcm', key(), sealed.subarray(0, 12))
      decipher.setAuthTag(sealed.subarray(12, 28))
      return Buffer.concat([decipher.update(sealed.subarray(28)), decipher.final()]).toString('utf8')
    },
  }
}

function readKey(file: string): Buffer | null {
  try {
    const key = readFileSync(file)
    // A full disk leaves less, and what would have been encrypted with that was never kept.
    return key.length === KEY_BYTES ? key : null
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null
    throw error
  }
}

function createKey(file: string): Buffer {
  const key = randomBytes(KEY_BYTES)
  writeFileSync(file, key, { mode: 0o600 })
  return key
}
