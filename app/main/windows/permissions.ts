import { session } from 'electron'
import deployment from '../../../deployment.json'
import { isAppAddress } from './pageAddress'

/** What the program's own pages use. */
const own = [
  'media',
  'speaker-selection',
  'clipboard-read',
  'clipboard-sanitized-write',
  'fullscreen',
  'notifications',
]

/** What a frame with somebody else's page may use, by its origin. Nobody else gets anything. */
const foreign: Record<string, readonly string[]> = {
  [`https://${deployment.api.jitsiDomain}`]: [
    'media',
    'display-capture',
    'speaker-selection',
    'clipboard-sanitized-write',
    'fullscreen',
  ],
}

/** Electron grants everything to everybody, and a mail on screen may hold a stranger's frame. */
export function isPermitted(permission: string, address: string): boolean {
  const allowed = isAppAddress(address) ? own : foreign[URL.parse(address)?.origin ?? '']
  return allowed?.includes(permission) ?? false
}

export function limitPermissions(): void {
  const { defaultSession } = session
  defaultSession.setPermissionRequestHandler((_page, permission, answer, { requestingUrl }) => {
    answer(isPermitted(permission, requestingUrl))
  })
  defaultSession.setPermissionCheckHandler((_page, permission, origin, { requestingUrl }) =>
    isPermitted(permission, requestingUrl ?? origin),
  )
}
