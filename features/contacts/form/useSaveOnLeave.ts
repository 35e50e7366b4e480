import { useEffect, useEffectEvent, useState } from 'react'
import { remember } from '@/core/session/remember'

/** Saves what is left in an open editor when its contact is closed, or gives way to another one. */
export function useSaveOnLeave(isUnsaved: boolean, save: () => unknown): void {
  const [isSignedIn] = useState(remember)
  const leave = useEffectEvent(() => {
    if (isUnsaved && isSignedIn()) save()
  })
  useEffect(() => () => leave(), [])
}
