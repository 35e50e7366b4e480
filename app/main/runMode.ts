import { app } from 'electron'

/** Started from its sources, not as an installed program. */
export const runsFromSources = !app.isPackaged

/** `npm run dev`: the pages come from the development server, which reloads them as they change. */
export const usesDevelopmentServer = runsFromSources && process.env.MARNU_DEV === '1'

/** Programs that another AppImage has started inherit its variables, and would take that for their own file. */
export function forgetOtherAppImage(): void {
  const { env, execPath } = process
  if (env.APPDIR && !execPath.startsWith(`${env.APPDIR}/`)) delete env.APPIMAGE
}

export const isDebianPackage = () => process.platform === 'linux' && app.isPackaged && !process.env.APPIMAGE
