import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { SafeStorage } from 'electron'
import { app } from './app'
import { Guarded } from './guarded'

/** Without a keyring the key lies in a file of this account: that keeps out other accounts only. */
class StandInSafeStorage
  extends Guarded
  implements Pick<SafeStorage, 'isEncryptionAvailable' | 'encryptString' | 'decryptString'>
{
  private key: Buffer | undefined

  isEncryptionAvailable(): boolean {
    return true
  }

  encryptString(text: string): Buffer {
    const nonce = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', this.readKey(), nonce)
    const secret = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), secret])
  }

  decryptString(encrypted: Buffer): string {
    const decipher = createDecipheriv('aes-256-gcm', this.readKey(), encrypted.subarray(0, 12))
    decipher.setAuthTag(encrypted.subarray(12, 28))
    return Buffer.concat([decipher.update(encrypted.subarray(28)), decipher.final()]).toString('utf8')
  }

  private readKey(): Buffer {
    const file = path.join(app.getPath('userData'), 'storage-key')
    try {
      this.key ??= readFileSync(file)
    } catch {
      this.key = randomBytes(32)
      mkdirSync(path.dirname(file), { recursive: true })
      writeFileSync(file, this.key, { mode: 0o600, flag: 'wx' })
    }
    return this.key
  }
}

export const safeStorage = new StandInSafeStorage()
