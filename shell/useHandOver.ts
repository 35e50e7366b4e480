import { useEffect, useEffectEvent } from 'react'
import { bridge } from '@/core/desktop/bridge'

/**
 * For what began in the system's browser and ends here. The host hands a result over at once, or keeps
 * the one that came before this page was there: asks for that, then follows the later ones.
 */
export function useHandOver<T>(
  ask: () => Promise<T>,
  follow: (take: (result: T) => void) => () => void,
  take: (result: T) => void,
) {
  // The host gives a waiting result once, so it is asked once.
  const begin = useEffectEvent(() => {
    ask().then(take, () => {})
    return follow(take)
  })
  useEffect(() => (bridge ? begin() : undefined), [])
}
