import { useCallback, useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import {
  playNotificationSound,
  type SoundChannel,
  useNotificationSoundStore,
} from '@/core/sound/notificationSounds'

const TONE_PLAYS_FOR = 2500

/** Lets the user hear the sound of one channel at a time. */
export function useSoundPreview() {
  const [previewed, setPreviewed] = useState<SoundChannel | null>(null)
  const silence = useRef(() => {})
  const { pathname } = useLocation()

  const stop = useCallback(() => {
    silence.current()
    silence.current = () => {}
    setPreviewed(null)
  }, [])
  // The page stays behind the next one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: ends with the address
  useEffect(() => stop, [stop, pathname])

  function start(channel: SoundChannel) {
    stop()
    const { selectedSound, customFileUrl } = useNotificationSoundStore.getState().sounds[channel]
    if (customFileUrl) silence.current = playOnce(customFileUrl, stop)
    else if (selectedSound !== 'none') silence.current = playFor(TONE_PLAYS_FOR, channel, stop)
    else return
    setPreviewed(channel)
  }

  return {
    previewed,
    stop,
    toggle: (channel: SoundChannel) => (channel === previewed ? stop() : start(channel)),
  }
}

function playOnce(url: string, ended: () => void): () => void {
  const audio = new Audio(url)
  let isStopped = false
  // A file that cannot be played ends at once.
  const end = () => isStopped || ended()
  audio.onended = end
  audio.play().catch(end)
  return () => {
    isStopped = true
    audio.pause()
  }
}

function playFor(length: number, channel: SoundChannel, ended: () => void): () => void {
  const end = playNotificationSound(channel)
  const timer = setTimeout(ended, length)
  return () => {
    clearTimeout(timer)
    end()
  }
}
