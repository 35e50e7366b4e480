// What a drop-down menu and a context menu share.

export const menuPanelClass =
  'no-drag pop-motion z-60 min-w-36 overflow-x-hidden overflow-y-auto rounded-md border border-border bg-popover p-1 text-popover-foreground shadow-pop outline-none'

export const menuItemClass = [
  'relative flex min-h-7 cursor-default items-center gap-2.5 rounded px-2 py-1 text-ui outline-none select-none',
  'data-[highlighted]:bg-accent data-[state=open]:bg-accent data-[disabled]:pointer-events-none data-[disabled]:opacity-50',
  'data-[variant=destructive]:text-destructive data-[variant=destructive]:data-[highlighted]:bg-destructive/10',
  '[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-4',
  "[&_svg:not([class*='text-'])]:text-muted-foreground data-[variant=destructive]:[&_svg]:text-destructive!",
].join(' ')

export const menuSeparatorClass = 'mx-2 my-1 h-px bg-border'
export const menuLabelClass = 'px-2 py-1 text-2xs font-medium text-muted-foreground'
