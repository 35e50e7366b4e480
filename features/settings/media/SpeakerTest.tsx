import { Volume2 } from 'lucide-react'
import { useState } from 'react'
import { wait } from '@/core/wait'
import { SYSTEM_DEFAULT } from '@/features/softphone/mediaDevicesStore'
import { Button } from '@/ui/controls/Button'
import { NATIVE_BUTTON_CLASS } from '@/ui/native'

export function SpeakerTest({ deviceId }: { deviceId: string }) {
  const [isPlaying, setPlaying] = useState(false)

  async function play() {
    setPlaying(true)
    try {
      await playTestTone(deviceId)
    } finally {
      setPlaying(false)
    }
  }

  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 px-3 py-2">
      <Button variant="secondary" className={NATIVE_BUTTON_CLASS} disabled={isPlaying} onClick={play}>
        <Volume2 />
        {isPlaying ? 'Playing…' : 'Test speaker'}
      </Button>
      <span className="text-xs text-muted-foreground">Plays a short tone through the selected speaker.</span>
    </div>
  )
}

/** Resolves when the tone is over. It goes through an element, since only that can choose its speaker. */
async function playTestTone(deviceId: string): Promise<void> {
  const context = new AudioContext()
  try {
    const output = context.createMediaStreamDestination()
    const tone = new OscillatorNode(context, { frequency: 440 })
    const volume = new GainNode(context, { gain: 0 })
    tone.connect(volume).connect(output)
    const start = context.currentTime
    volume.gain
      .setValueAtTime(0, start)
      .linearRampToValueAtTime(0.25, start + 0.05)
      .setValueAtTime(0.25, start + 0.7)
      .linearRampToValueAtTime(0, start + 0.85)

    const player = new Audio()
    player.srcObject = output.stream
    if (deviceId && deviceId !== SYSTEM_DEFAULT) await player.setSinkId?.(deviceId).catch(() => {})
    player.play().catch(() => {})
    tone.start()
    tone.stop(start + 0.85)
    await wait(950)
    player.srcObject = null
  } finally {
    context.close().catch(() => {})
  }
}
