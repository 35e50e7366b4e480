import { useAuthStore } from './session'

const administrators = ['ROLE_ADMIN', 'ROLE_COMPANY_ADMIN']

/** Whether the signed-in user may see what is for administrators only. */
export function useIsCompanyAdmin(): boolean {
  return useAuthStore(s => s.user?.roles?.some(role => administrators.includes(role)) ?? false)
}
