import path from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import { forgetOtherAppImage } from './runMode'

vi.mock('electron', () => ({ app: {} }))
afterEach(() => vi.unstubAllEnvs())

it.each([
  ['itself', path.dirname(process.execPath), '/apps/one.AppImage'],
  ['one that has started it', '/tmp/.mount_other', undefined],
])('knows an AppImage for %s', (_what, mount, known) => {
  vi.stubEnv('APPIMAGE', '/apps/one.AppImage')
  vi.stubEnv('APPDIR', mount)
  forgetOtherAppImage()
  expect(process.env.APPIMAGE).toBe(known)
})
