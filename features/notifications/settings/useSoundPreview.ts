import { useCallback, useContext, useEffect, useRef, useState } from 'react'
import {
  playNotificationSound,
  type SoundChannel,
  useNotificationSoundStore,
} from '@/core/sound/notificationSounds'
import { PageShown } from '@/ui/pageShown'

const TONE_PLAYS_FOR = 2500

/** Lets the user hear the sound of one channel at a time. */
export function useSoundPreview() {
  const [previewed, setPreviewed] = useState<SoundChannel | null>(null)
  const silence = useRef(() => {})
  const isPageShown = useContext(PageShown)

  const stop = useCallback(() => {
    silence.current()
    silence.current = () => {}
    setPreviewed(null)
  }, [])
  useEffect(() => {
    if (isPageShown) return stop
  }, [stop, isPageShown])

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
