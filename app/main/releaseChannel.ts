import { existsSync } from 'node:fs'
import path from 'node:path'
import { app } from 'electron'
import { runsFromSources } from './runMode'

/** "direct", "testflight" or "appstore"; a run from sources may force any other text. */
export type ReleaseChannel = string

/** Where this build came from. Only a "direct" one updates itself; a store does that for its own. */
export const releaseChannel: ReleaseChannel = detectChannel()
export const isStoreBuild = releaseChannel !== 'direct'

export function detectChannel(): ReleaseChannel {
  if (runsFromSources && process.env.FORCE_CHANNEL) return process.env.FORCE_CHANNEL
  if (!process.mas) return 'direct'
  const betaReceipt = path.join(app.getAppPath(), '../..', '_MASReceipt/sandboxReceipt')
  return existsSync(betaReceipt) ? 'testflight' : 'appstore'
}
