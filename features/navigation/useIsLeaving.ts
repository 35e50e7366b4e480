import { useContext } from 'react'
import { UNSAFE_DataRouterContext, useLocation } from 'react-router'

/**
 * For a page that changes its address without a click: whether the user is on the way to another page, and
 * would be called back. The router knows it first. The hooks tell of a new page only once that is drawn.
 */
export function useIsLeaving(): () => boolean {
  const router = useContext(UNSAFE_DataRouterContext)?.router
  const { pathname } = useLocation()
  return () => {
    if (!router) return false
    const { navigation, location } = router.state
    return navigation.location !== undefined || location.pathname !== pathname
  }
}
