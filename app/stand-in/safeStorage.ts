import type { SafeStorage } from 'electron'
import { Guarded, type Plays } from './guarded'

/** There is no keyring here, as on some Linux desktops; the host then keeps a key of its own. */
class StandInSafeStorage extends Guarded implements Plays<SafeStorage> {
  isEncryptionAvailable(): boolean {
    return false
  }
  encryptString(): Buffer {
    throw new Error('Encryption is not available')
  }
  decryptString(): string {
    throw new Error('Encryption is not available')
  }
}

export const safeStorage = new StandInSafeStorage()
