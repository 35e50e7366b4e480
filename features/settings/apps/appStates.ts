import { useMemo } from 'react'
import { useIsCompanyAdmin } from '@/core/session/useIsCompanyAdmin'
import { useSidebarStore } from '@/features/navigation/sidebarStore'
import { APP_CATALOG, type AppCatalogEntry, appAboutHref } from './appCatalog'

export type AppStatus = 'installed' | 'available' | 'admin-only' | 'coming-soon'

export interface AppState {
  app: AppCatalogEntry
  status: AppStatus
  /** The app has an entry in the sidebar to add and take away. */
  canToggle: boolean
}

/** What each app is to the signed-in user, in the order of the catalogue. */
export function useAppStates(): readonly AppState[] {
  const isAdmin = useIsCompanyAdmin()
  const visibleIds = useSidebarStore(s => s.visibleIds)
  return useMemo(
    () =>
      APP_CATALOG.map(app => ({
        app,
        status: statusOf(app, isAdmin, visibleIds),
        canToggle: app.navId !== undefined,
      })),
    [isAdmin, visibleIds],
  )
}

export function useAppState(id: string): AppState | undefined {
  return useAppStates().find(({ app }) => app.id === id)
}

function statusOf(app: AppCatalogEntry, isAdmin: boolean, visibleIds: readonly string[]): AppStatus {
  if (app.comingSoon) return 'coming-soon'
  if (app.adminOnly && !isAdmin) return 'admin-only'
  return app.navId && !visibleIds.includes(app.navId) ? 'available' : 'installed'
}

/** Puts an app into the sidebar of this device, in its place, or takes it out. */
export function useAppInstaller() {
  const { addItem, removeItem } = useSidebarStore.getState()
  return {
    install: ({ navId }: AppCatalogEntry) => void (navId && addItem(navId)),
    uninstall: ({ navId }: AppCatalogEntry) => void (navId && removeItem(navId)),
  }
}

/** Where an app is set up: its first settings page, else its own. */
export const manageHref = (app: AppCatalogEntry) => app.settingsTabs[0]?.href ?? appAboutHref(app.id)
