import { isAdministrator } from '../services/records'
import { useAuthStore } from './session'

/** Whether the signed-in user may see what is for administrators only. */
export function useIsCompanyAdmin(): boolean {
  return useAuthStore(s => isAdministrator(s.user))
}
