import { useAuthStore } from '@/core/session/session'
import { useIsCompanyAdmin } from '@/core/session/useIsCompanyAdmin'
import type { EmailSignature, TemplateScope } from '../../emailRecords'

interface Editor {
  uuid: string | undefined
  isAdministrator: boolean
}

/** Personal ones belong to their owner alone, those of the company to its administrators. */
export function canEditTemplateItem(
  { scope, ownerUserUuid }: Pick<EmailSignature, 'scope' | 'ownerUserUuid'>,
  { uuid, isAdministrator }: Editor,
): boolean {
  return scope === 'company' ? isAdministrator : ownerUserUuid === uuid
}

export function useTemplateEditor(): Editor {
  const uuid = useAuthStore(s => s.user?.uuid)
  return { uuid, isAdministrator: useIsCompanyAdmin() }
}

/** Where something new belongs at first. */
export const usualScope = ({ isAdministrator }: Editor): TemplateScope =>
  isAdministrator ? 'company' : 'personal'
