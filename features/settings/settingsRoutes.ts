import { type ComponentType, lazy } from 'react'

type Load = () => Promise<{ default: ComponentType }>

/** The pages below /settings, in the order in which their code is fetched ahead of use. */
const pages: Record<string, Load> = {
  '/settings/notifications': () => import('@/features/notifications/settings/NotificationSettingsPanel'),
}

export const SETTINGS_ROUTES: Record<string, ComponentType> = Object.fromEntries(
  Object.entries(pages).map(([path, load]) => [path, lazy(load)]),
)

export const SETTINGS_PREFETCH_ORDER: readonly Load[] = Object.values(pages)

/** Pages that hold a device while they are shown: they go as soon as another one comes. */
export const UNKEPT_SETTINGS_PATHS: readonly string[] = ['/settings/media']
