import { ChevronRight } from 'lucide-react'
import { ContextMenu as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'
import { menuItemClass, menuPanelClass, menuSeparatorClass } from './menuLook'

/** A menu that opens at the pointer on a right-click on its trigger, or on the menu key. */
export const ContextMenu = Primitive.Root
export const ContextMenuTrigger = Primitive.Trigger
export const ContextMenuSub = Primitive.Sub

export function ContextMenuContent({ className, ...props }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-slot="context-menu-content"
        className={cn(menuPanelClass, 'max-h-(--radix-context-menu-content-available-height)', className)}
        {...props}
      />
    </Primitive.Portal>
  )
}

interface ContextMenuItemProps extends ComponentProps<typeof Primitive.Item> {
  variant?: 'default' | 'destructive'
}

export function ContextMenuItem({ variant = 'default', className, ...props }: ContextMenuItemProps) {
  return (
    <Primitive.Item
      data-slot="context-menu-item"
      data-variant={variant}
      className={cn(menuItemClass, className)}
      {...props}
    />
  )
}

export function ContextMenuSeparator({ className, ...props }: ComponentProps<typeof Primitive.Separator>) {
  return (
    <Primitive.Separator
      data-slot="context-menu-separator"
      className={cn(menuSeparatorClass, className)}
      {...props}
    />
  )
}

export function ContextMenuSubTrigger({
  className,
  children,
  ...props
}: ComponentProps<typeof Primitive.SubTrigger>) {
  return (
    <Primitive.SubTrigger
      data-slot="context-menu-sub-trigger"
      className={cn(menuItemClass, className)}
      {...props}
    >
      {children}
      <ChevronRight className="ml-auto size-3.5" />
    </Primitive.SubTrigger>
  )
}

export function ContextMenuSubContent({ className, ...props }: ComponentProps<typeof Primitive.SubContent>) {
  return (
    <Primitive.Portal>
      <Primitive.SubContent
        data-slot="context-menu-sub-content"
        className={cn(menuPanelClass, className)}
        {...props}
      />
    </Primitive.Portal>
  )
}
