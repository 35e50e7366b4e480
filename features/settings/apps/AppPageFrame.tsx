import { ChevronRight } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Link, useLocation } from 'react-router'
import { cn } from '@/core/cn'
import { ScrollRow } from '@/ui/lists/ScrollRow'
import { AppIcon } from './AppIcon'
import { APPS_HREF, type AppCatalogEntry, appAboutHref, getApp } from './appCatalog'

/** Above a settings page that belongs to an app: the way back to all apps, and to the app's other pages. */
export function AppPageFrame({ appId, children }: { appId: string | undefined; children?: ReactNode }) {
  const app = appId === undefined ? undefined : getApp(appId)
  if (!app) return children
  return (
    <div className="flex size-full min-h-0 flex-col">
      <div className="flex min-h-11 shrink-0 flex-wrap items-center gap-x-4 gap-y-1.5 border-b border-border px-6 py-1.5">
        <nav aria-label="Breadcrumb" className="flex items-center gap-1.5 text-ui">
          <Link
            to={APPS_HREF}
            className="rounded-sm text-muted-foreground outline-none transition-colors hover:text-foreground focus-visible:ring-[3px] focus-visible:ring-ring/50"
          >
            Apps
          </Link>
          <ChevronRight aria-hidden className="size-3.5 text-muted-foreground" />
          <AppIcon app={app} size="sm" />
          <span className="font-medium">{app.name}</span>
        </nav>
        {app.settingsTabs.length > 0 && <AppTabs app={app} />}
      </div>
      <div className="flex min-h-0 flex-1 flex-col">{children}</div>
    </div>
  )
}

function AppTabs({ app }: { app: AppCatalogEntry }) {
  const { pathname } = useLocation()
  const current = useRef<HTMLAnchorElement>(null)
  // Each page has a strip of its own, and the one just left takes the focus into hiding with it.
  useLayoutEffect(() => {
    const left = document.activeElement
    const isOwn = left instanceof HTMLElement && left.dataset.appTab === pathname
    if (isOwn && current.current?.checkVisibility()) current.current.focus()
  }, [pathname])

  return (
    <ScrollRow className="-my-1 py-1">
      <nav
        aria-label={`${app.name} settings`}
        className="inline-flex rounded-md bg-foreground/7 p-0.5 text-xs"
      >
        {[...app.settingsTabs, { label: 'About', href: appAboutHref(app.id) }].map(tab => (
          <Link
            key={tab.href}
            ref={tab.href === pathname ? current : undefined}
            data-app-tab={tab.href}
            to={tab.href}
            aria-current={tab.href === pathname ? 'page' : undefined}
            className={cn(
              'rounded-[5px] px-2.5 py-0.5 whitespace-nowrap outline-none transition-colors focus-visible:ring-[3px] focus-visible:ring-ring/50',
              tab.href === pathname
                ? 'bg-background text-foreground shadow-sm'
                : 'text-muted-foreground hover:text-foreground',
            )}
          >
            {tab.label}
          </Link>
        ))}
      </nav>
    </ScrollRow>
  )
}
