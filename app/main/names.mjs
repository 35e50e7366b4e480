// What systems know the program by. Plain JavaScript: the packager reads it, too.

/** In the menus of every system. */
export const programName = 'Marnu Client'

/** The installer gives it to the program's shortcuts, by which Windows knows whose button a window belongs to. */
export const appId = 'example.marnu.client'

/** The entry that the program itself makes for links on Linux. No menu shows it. */
export const linksEntry = 'marnu-client.desktop'

/** The Debian package's entry in the menu. By another name, since the hidden one would take its place. */
export const menuEntry = 'marnu.desktop'
