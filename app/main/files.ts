import path from 'node:path'

// The built host is dist/host/main.cjs.
const root = path.join(__dirname, '../..')

export const pagesFolder = path.join(root, 'dist/pages')
export const bridgeScript = path.join(root, 'dist/host/preload.cjs')

export function resourceFile(name: string): string {
  return path.join(root, 'resources', name)
}
