import { Mic } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { cn } from '@/core/cn'
import { exactDevice, type MediaDevices } from '@/features/softphone/mediaDevicesStore'
import { capture } from './capture'
import { followLevel } from './microphoneLevel'

/** Below it, a microphone only hears its own noise. */
const SILENCE = 4

type Microphone = Pick<
  MediaDevices,
  'audioInputId' | 'echoCancellation' | 'noiseSuppression' | 'autoGainControl'
>

/** Shows how loud the microphone hears the user, as it is chosen on the page. */
export function MicLevelMeter(props: Microphone) {
  const { audioInputId, echoCancellation, noiseSuppression, autoGainControl } = props
  const bar = useRef<HTMLDivElement>(null)
  const [isHeard, setHeard] = useState(false)
  const [isBlocked, setBlocked] = useState(false)

  useEffect(() => {
    let wasHeard = false
    // The bar moves with every frame, but only a crossing of the threshold is worth a new picture.
    const show = (level: number) => {
      if (bar.current) bar.current.style.width = `${level}%`
      if (level > SILENCE === wasHeard) return
      wasHeard = level > SILENCE
      setHeard(wasHeard)
    }
    const audio = {
      echoCancellation,
      noiseSuppression,
      autoGainControl,
      ...exactDevice(audioInputId),
    }
    const release = capture(
      { audio },
      stream => followLevel(stream, show),
      () => setBlocked(true),
    )
    return () => {
      release()
      show(0)
      setBlocked(false)
    }
  }, [audioInputId, echoCancellation, noiseSuppression, autoGainControl])

  const status = isHeard ? 'Hearing you' : 'Speak to test'
  return (
    <div className="flex items-center gap-3 px-3 py-2.5">
      <Mic className={cn('size-4 shrink-0', isHeard ? 'text-live' : 'text-muted-foreground')} />
      <div className="h-1.5 min-w-0 flex-1 overflow-hidden rounded-full bg-foreground/8">
        <div ref={bar} className="h-full w-0 rounded-full bg-online transition-[width] duration-75" />
      </div>
      <span className="w-24 shrink-0 text-right text-xs text-muted-foreground">
        {isBlocked ? 'No mic access' : status}
      </span>
    </div>
  )
}
