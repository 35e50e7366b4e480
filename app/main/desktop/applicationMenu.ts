import { Menu } from 'electron'
import { runsFromSources } from '../runMode'

/**
 * Electron's own menu reloads the main page on Ctrl+R, in the middle of a call.
 * macOS takes copying and quitting from the menu, so there it keeps the rest.
 */
export function setApplicationMenu(): void {
  if (runsFromSources) return
  const roles = ['appMenu', 'editMenu', 'windowMenu'] as const
  Menu.setApplicationMenu(
    process.platform === 'darwin' ? Menu.buildFromTemplate(roles.map(role => ({ role }))) : null,
  )
}
