import { useEffect, useMemo, useReducer, useRef } from 'react'
import {
  type DialerSessionSettings,
  type Draw,
  dialerSessionReducer,
  initialDialerSession,
} from './dialerSession'

const TICK = 250
/** More lines than the page offers. */
const DRAWS = 10

const draw = (): Draw => [Math.random(), Math.random()]

/** One dialing session, from the opening of the page to its end. Nobody is called. */
export function useDialerSession(settings: DialerSessionSettings) {
  const [state, dispatch] = useReducer(dialerSessionReducer, settings.lines, lines =>
    initialDialerSession(lines),
  )
  // A switch changed in the middle of a session holds from the next tick.
  const current = useRef(settings)
  current.current = settings

  const isRunning = state.status === 'dialing' || state.status === 'connected'
  useEffect(() => {
    if (!isRunning) return
    const timer = setInterval(() => {
      const draws = Array.from({ length: DRAWS }, draw)
      dispatch({ type: 'tick', settings: current.current, now: Date.now(), draws })
    }, TICK)
    return () => clearInterval(timer)
  }, [isRunning])

  const operations = useMemo(() => {
    const timed = () => ({ settings: current.current, now: Date.now() })
    return {
      start: () => dispatch({ type: 'start', ...timed() }),
      pause: () => dispatch({ type: 'pause', now: Date.now() }),
      resume: () => dispatch({ type: 'resume', ...timed() }),
      stop: () => dispatch({ type: 'stop', ...timed() }),
      hangup: () => dispatch({ type: 'hangup', now: Date.now() }),
      disposition: (id: string, note: string) => dispatch({ type: 'disposition', id, note, ...timed() }),
      toggleMute: () => dispatch({ type: 'toggle-mute' }),
      toggleHold: () => dispatch({ type: 'toggle-hold' }),
      resetLines: (lines: number) => dispatch({ type: 'reset-lines', lines, now: Date.now() }),
    }
  }, [])
  return { state, ...operations }
}

export type DialerSessionControls = ReturnType<typeof useDialerSession>
