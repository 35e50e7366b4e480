import { useEffect, useState } from 'react'

/** Seconds that run down to 0; setting them starts anew. */
export function useCountdown(): [seconds: number, start: (seconds: number) => void] {
  const [left, setLeft] = useState({ seconds: 0 })
  useEffect(() => {
    if (left.seconds === 0) return
    const timer = setTimeout(() => setLeft({ seconds: left.seconds - 1 }), 1000)
    return () => clearTimeout(timer)
  }, [left])
  return [left.seconds, seconds => setLeft({ seconds })]
}
