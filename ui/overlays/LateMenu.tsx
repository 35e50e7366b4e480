import { type ComponentType, type ReactElement, type ReactNode, useEffect, useState } from 'react'
import { IconButton } from '../controls/IconButton'

/** What the menu gets besides its own props. */
export interface LateMenuParts {
  /** Its button, for `DropdownMenuTrigger`. */
  trigger: ReactElement
  open: boolean
  onOpenChange(open: boolean): void
}

interface LateMenuProps<Props> {
  label: string
  icon: ReactNode
  tabIndex?: number
  /** Has to stay the same function. */
  load(): Promise<{ default: ComponentType<Props & LateMenuParts> }>
  menuProps: Props
  open: boolean
  onOpenChange(open: boolean): void
  /** The menu may be wanted soon: the pointer or the focus is around. */
  isNear?: boolean
}

const loaded = new Map<unknown, unknown>()

/**
 * A menu's button. The menu itself, code and all, comes when pointer or focus come near: lists
 * have one in every row, and the first page shows none.
 */
export function LateMenu<Props extends object>(props: LateMenuProps<Props>) {
  const { label, icon, tabIndex, load, menuProps, open, onOpenChange, isNear = false } = props
  const [, setLoaded] = useState(false)
  const [isWanted, setWanted] = useState(false)
  const [hasFocus, setFocus] = useState(false)
  const Menu = loaded.get(load) as ComponentType<Props & LateMenuParts> | undefined
  if ((isNear || open) && !isWanted) setWanted(true)

  useEffect(() => {
    if (!isWanted || loaded.has(load)) return
    load().then(
      module => {
        loaded.set(load, module.default)
        setLoaded(true)
      },
      // The next touch tries again.
      () => setWanted(false),
    )
  }, [isWanted, load])

  if (!Menu || !isWanted) {
    return (
      <IconButton
        label={label}
        tabIndex={tabIndex}
        aria-haspopup="menu"
        onPointerEnter={() => setWanted(true)}
        onFocus={() => {
          setWanted(true)
          setFocus(true)
        }}
        onBlur={() => setFocus(false)}
        // Like the menu's own button, which may take the place of this one before a click is complete.
        onPointerDown={event => event.button === 0 && !event.ctrlKey && onOpenChange(true)}
        onClick={() => onOpenChange(true)}
      >
        {icon}
      </IconButton>
    )
  }
  const trigger = (
    // It takes the place of the button that may have the focus.
    <IconButton label={label} tabIndex={tabIndex} autoFocus={hasFocus}>
      {icon}
    </IconButton>
  )
  return <Menu {...menuProps} trigger={trigger} open={open} onOpenChange={onOpenChange} />
}
