import type { ReactNode } from 'react'
import { Navigate } from 'react-router'
import { useAuthStore } from '@/core/session/session'
import { useSessionRead } from '@/core/session/useSessionRead'
import { WindowBar } from './WindowBar'

/** A bare page for who is signed in; all others go to the sign-in. */
export function SignedInOnly({ children }: { children: ReactNode }) {
  const isRead = useSessionRead()
  const isSignedIn = useAuthStore(s => s.isLoggedIn && s.accessToken !== null)
  if (!isRead) return null
  if (!isSignedIn) return <Navigate to="/login" replace />
  return (
    <>
      {children}
      <WindowBar />
    </>
  )
}
