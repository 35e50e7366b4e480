import { useEffect, useRef } from 'react'
import { useNavigate } from 'react-router'
import { useAuthStore } from '@/core/session/session'
import { companyHasKnownNumber, firstCompanyOf, markCompanyHasNumber } from './companyNumberFlag'
import { companyNumbersApi } from './numbersClient'

/** A company starts by buying its first number: its administrator is led there. */
export function FirstNumberRedirect() {
  const navigate = useNavigate()
  const user = useAuthStore(s => (s.isLoggedIn && s.sessionReady ? s.user : null))
  const isDone = useRef(false)

  useEffect(() => {
    const roles = user?.roles ?? []
    if (isDone.current || roles.includes('ROLE_ADMIN') || !roles.includes('ROLE_COMPANY_ADMIN')) return
    const company = firstCompanyOf(user)
    if (!company || companyHasKnownNumber(company.uuid)) return

    const request = new AbortController()
    companyNumbersApi.count(request.signal).then(
      count => {
        if (request.signal.aborted) return
        if (count > 0) {
          markCompanyHasNumber(company.uuid)
          return
        }
        isDone.current = true
        void navigate('/buy-number', { replace: true })
      },
      // The next start asks again.
      () => {},
    )
    return () => request.abort()
  }, [user, navigate])
  return null
}
