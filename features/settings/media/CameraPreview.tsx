import { Camera, CameraOff, LoaderCircle } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { exactDevice } from '@/features/softphone/mediaDevicesStore'
import { Button } from '@/ui/controls/Button'
import { NATIVE_BUTTON_CLASS } from '@/ui/native'
import { capture } from './capture'

/** The camera is on only while its picture shows. */
export function CameraPreview({ deviceId }: { deviceId: string }) {
  const [isOn, setOn] = useState(false)
  return (
    <div className="px-3 py-2">
      <Button variant="secondary" className={NATIVE_BUTTON_CLASS} onClick={() => setOn(!isOn)}>
        {isOn ? <CameraOff /> : <Camera />}
        {isOn ? 'Stop preview' : 'Preview camera'}
      </Button>
      {isOn && <Picture key={deviceId} deviceId={deviceId} />}
    </div>
  )
}

function Picture({ deviceId }: { deviceId: string }) {
  const video = useRef<HTMLVideoElement>(null)
  const [status, setStatus] = useState(navigator.mediaDevices ? 'starting' : 'empty')

  useEffect(
    () =>
      capture(
        { video: exactDevice(deviceId) },
        stream => {
          video.current!.srcObject = stream
          video.current!.play().catch(() => {})
          setStatus('shown')
          return undefined
        },
        () => setStatus('failed'),
      ),
    [deviceId],
  )

  return (
    <div className="relative mt-2 flex aspect-video max-w-md items-center justify-center overflow-hidden rounded-md bg-black text-xs text-white">
      {/* Mirrored, as one knows one's own face. */}
      <video ref={video} muted playsInline className="absolute size-full -scale-x-100 object-cover" />
      {status === 'starting' && (
        <LoaderCircle role="status" aria-label="Loading" className="size-5 animate-spin" />
      )}
      {status === 'failed' && 'No camera access'}
    </div>
  )
}
