import { existsSync } from 'node:fs'
import path from 'node:path'
import { app } from 'electron'

/** Started from its sources, not as an installed program. */
export const runsFromSources = !app.isPackaged

/** `npm run dev`: the pages come from the development server, which reloads them as they change. */
export const usesDevelopmentServer = runsFromSources && process.env.MARNU_DEV === '1'

/** Programs that another AppImage has started inherit its variables, and would take that for their own file. */
export function forgetOtherAppImage(): void {
  const { env, execPath } = process
  // Not the paths are compared: that of a mounted AppImage may lead over a link.
  if (env.APPDIR && !existsSync(path.join(env.APPDIR, path.basename(execPath)))) delete env.APPIMAGE
}

export const isDebianPackage = () => process.platform === 'linux' && app.isPackaged && !process.env.APPIMAGE
