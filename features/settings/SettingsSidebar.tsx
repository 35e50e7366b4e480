import { Link, useLocation } from 'react-router'
import { cn } from '@/core/cn'
import { usePendingPath } from '@/features/navigation/usePendingPath'
import { isSettingsItemActive, type SettingsNavItem, useSettingsNavItems } from './settingsNavItems'

/** The settings pages that the user is offered. */
export function SettingsSidebar() {
  const { workspaceItems, accountItems } = useSettingsNavItems()
  const { pathname } = useLocation()
  const { shownPath, setPendingPath } = usePendingPath()
  const group = (heading: string, label: string, items: readonly SettingsNavItem[]) => (
    <nav aria-label={label}>
      <h2 className="px-2 pb-1 text-2xs font-medium text-muted-foreground">{heading}</h2>
      {items.map(item => (
        <SettingsLink
          key={item.href}
          item={item}
          isActive={isSettingsItemActive(item.href, shownPath)}
          onGo={() => item.href !== pathname && setPendingPath(item.href)}
        />
      ))}
    </nav>
  )
  return (
    <div className="flex h-full flex-col gap-4 overflow-y-auto px-2.5 py-4">
      {group('Workspace Settings', 'Workspace settings', workspaceItems)}
      {group('Account Settings', 'Account settings', accountItems)}
    </div>
  )
}

function SettingsLink({ item, isActive, onGo }: { item: SettingsNavItem; isActive: boolean; onGo(): void }) {
  return (
    <Link
      to={item.href}
      onClick={onGo}
      aria-current={isActive ? 'page' : undefined}
      className={cn(
        'flex h-[30px] items-center gap-2.5 rounded-md px-2 text-ui outline-none transition-colors focus-visible:ring-[3px] focus-visible:ring-ring/50',
        isActive ? 'bg-accent font-medium' : 'text-foreground/85 hover:bg-foreground/4',
      )}
    >
      <item.icon className={cn('size-4', isActive ? 'text-link' : 'text-muted-foreground')} />
      {item.label}
    </Link>
  )
}
