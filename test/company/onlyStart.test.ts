import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { becomeOnlyStart } from '@/scripts/onlyStart.mjs'

it('lets one of several starts go on and answer the others, also after one that was killed', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'start-'))
  using _folder = { [Symbol.dispose]: () => rmSync(folder, { recursive: true, force: true }) }
  const leaveDoor = `require('net').createServer().listen('start', () => process.kill(process.pid, 'SIGKILL'))`
  spawnSync('node', ['-e', leaveDoor], { cwd: folder })
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})

  const starts = [becomeOnlyStart(folder), becomeOnlyStart(folder), becomeOnlyStart(folder)]
  const answerOthers = await Promise.race(starts)
  answerOthers!(() => 'It is open.')
  expect((await Promise.all(starts)).filter(start => start !== null)).toEqual([answerOthers])
  expect(log.mock.calls).toEqual([['It is open.'], ['It is open.']])
})
