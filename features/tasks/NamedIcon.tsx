import type { LucideIcon } from 'lucide-react'
// The package's one file with every icon: taken one by one they would make thousands of files.
import * as allIcons from 'lucide-react/dist/cjs/lucide-react.js'
import type { ReactNode } from 'react'

interface NamedIconProps {
  /** As boards have it: "folder-kanban". */
  icon: string
  className?: string
  /** For names that the icon set does not have. */
  fallback: ReactNode
}

export default function NamedIcon({ icon, className, fallback }: NamedIconProps) {
  const name = icon.replace(/(?:^|-)(\w)/g, (_, letter: string) => letter.toUpperCase())
  const icons: Partial<Record<string, LucideIcon>> = allIcons.icons
  const Icon = Object.hasOwn(icons, name) ? icons[name] : undefined
  return Icon ? <Icon aria-hidden className={className} /> : fallback
}
