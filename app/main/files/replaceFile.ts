import { randomUUID } from 'node:crypto'
import { realpath, rename, rm, writeFile } from 'node:fs/promises'

/** Writes a file whole or not at all: a full disk must not cost what it held before. */
export async function replaceFile(file: string, content: string | Uint8Array, mode = 0o644): Promise<void> {
  // A link, as people keep for their settings, stays one.
  const target = await realpath(file).catch(() => file)
  const draft = `${target}.${randomUUID()}`
  try {
    // Out of the system's memory first, or a power cut could leave the new name on an empty file.
    await writeFile(draft, content, { mode, flush: true })
    await rename(draft, target)
  } catch (error) {
    await rm(draft, { force: true })
    throw error
  }
}
