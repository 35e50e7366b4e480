import { useEffect, useEffectEvent, useReducer } from 'react'
import {
  type DialerSessionSettings,
  type Draw,
  dialerSessionReducer,
  initialDialerSession,
} from './dialerSession'

const TICK = 250

const draw = (): Draw => [Math.random(), Math.random()]

/** One dialing session, from the opening of the page to its end. Nobody is called. */
export function useDialerSession(settings: DialerSessionSettings) {
  const [state, dispatch] = useReducer(dialerSessionReducer, settings.lines, lines =>
    initialDialerSession(lines),
  )
  const timed = () => ({ settings, now: Date.now() })

  const isRunning = state.status === 'dialing' || state.status === 'connected'
  // A switch changed in the middle of a session holds from the next tick.
  const tick = useEffectEvent(() => dispatch({ type: 'tick', draws: state.lines.map(draw), ...timed() }))
  useEffect(() => {
    if (!isRunning) return
    const timer = setInterval(() => tick(), TICK)
    return () => clearInterval(timer)
  }, [isRunning])

  return {
    state,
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
}

export type DialerSessionControls = ReturnType<typeof useDialerSession>
