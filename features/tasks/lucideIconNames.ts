// As text: as code the package's list would add a file for each icon to the program.
import listOfIcons from 'lucide-react/dynamicIconImports.js?raw'

/** What boards may call their icon, as in "folder-kanban". The names of the drawings do not tell: "clock-10", but "arrow-down-1-0". */
export const LUCIDE_ICON_NAMES: readonly string[] = Array.from(
  listOfIcons.matchAll(/"([a-z0-9-]+)": \(\) =>/g),
  ([, name]) => name!,
)
