import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, it, vi } from 'vitest'
import { createPageServer } from './pageFiles'

vi.mock('node:fs/promises', async original => {
  const actual = await original<typeof import('node:fs/promises')>()
  return { ...actual, readFile: vi.fn(actual.readFile) }
})

const parent = mkdtempSync(path.join(tmpdir(), 'pages-'))
const folder = path.join(parent, 'pages')
const write = (name: string, text: string) => writeFileSync(path.join(folder, name), text)

mkdirSync(folder)
mkdirSync(`${folder}-secret`)
writeFileSync(`${folder}-secret/key.txt`, 'secret')
vi.spyOn(console, 'error').mockImplementation(() => {})
afterAll(() => rmSync(parent, { recursive: true }))

it.each([
  ['/', 'index.html', 'text/html'],
  ['/settings?tab=1', 'settings.html', 'text/html'],
  ['/unknown/page', 'index.html', 'text/html'],
  ['/a-1.js', 'a-1.js', 'text/javascript'],
  ['/a%20b.svg', 'a b.svg', 'image/svg+xml'],
  ['/a.js.map', 'a.js.map', 'text/plain'],
])('%s serves %s as %s', async (address, file, type) => {
  write(file, file)
  const serve = createPageServer(folder)
  for (const _again of [1, 2]) {
    const answer = await serve(new Request(`app://local${address}`))
    expect(await answer.text()).toBe(file)
    expect(answer.headers.get('content-type')).toBe(type)
    expect(answer.headers.get('cache-control')).toBe('public, max-age=31536000, immutable')
    expect(answer.headers.has('content-security-policy')).toBe(type === 'text/html')
  }
})

it.each(['/%2e%2e/pages-secret/key.txt', '/..%2fpages-secret%2fkey.txt', '/%', '/%00.html'])(
  'serves nothing outside its folder: %s',
  async address => {
    const answer = await createPageServer(folder)(new Request(`app://local${address}`))
    expect([answer.status, await answer.text()]).toEqual([404, 'Not Found'])
  },
)

it('looks again for a file that was missing', async () => {
  const serve = createPageServer(folder)
  expect((await serve(new Request('app://local/late.css'))).status).toBe(404)
  write('late.css', 'x')
  expect((await serve(new Request('app://local/late.css'))).status).toBe(200)
})

it('reads a file once for a thousand requests', async () => {
  write('busy.js', 'x')
  const serve = createPageServer(folder)
  vi.mocked(readFile).mockClear()
  await Promise.all(Array.from({ length: 1000 }, () => serve(new Request('app://local/busy.js'))))
  expect(readFile).toHaveBeenCalledOnce()
})
