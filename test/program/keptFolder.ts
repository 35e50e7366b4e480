import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'

/** For several starts of one program. It goes with the block that made it: `using kept = keptFolder()`. */
export function keptFolder() {
  const folder = mkdtempSync(path.join(tmpdir(), 'kept-'))
  return { folder, [Symbol.dispose]: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }) }
}
