import { useLayoutEffect } from 'react'

/** For the page of a frameless window: only what it draws is there, the desktop shows around it. */
export function useFramelessBody(): void {
  useLayoutEffect(() => {
    const { body } = document
    body.classList.add('frameless-window-body')
    return () => body.classList.remove('frameless-window-body')
  }, [])
}
