import { useEffect, useState } from 'react'
import { messageOf } from '@/core/messageOf'
import { SYSTEM_DEFAULT } from '@/features/softphone/mediaDevicesStore'
import { capture } from './capture'

export interface Device {
  id: string
  label: string
}

const kinds = { audioinput: 'Microphone', audiooutput: 'Speaker', videoinput: 'Camera' }

type DeviceLists = Readonly<Record<MediaDeviceKind, readonly Device[]>>

/** The devices of each kind, in the platform's order, and whether the microphone may not be used. */
export function useDevices(): { lists: DeviceLists | undefined; isBlocked: boolean } {
  const [lists, setLists] = useState<DeviceLists>()
  const [isBlocked, setBlocked] = useState(false)

  useEffect(() => {
    const { mediaDevices } = navigator
    if (!mediaDevices) return
    let isShown = true
    async function list() {
      try {
        const devices = await mediaDevices.enumerateDevices()
        if (isShown) setLists(listsOf(devices))
      } catch (error) {
        console.warn('[MediaSettings] Listing the devices failed:', messageOf(error))
      }
    }
    // Devices have names only for those who may use them.
    const release = capture(
      { audio: true },
      stream => {
        for (const track of stream.getTracks()) track.stop()
        void list()
        return undefined
      },
      () => {
        setBlocked(true)
        void list()
      },
    )
    mediaDevices.addEventListener('devicechange', list)
    return () => {
      isShown = false
      release()
      mediaDevices.removeEventListener('devicechange', list)
    }
  }, [])

  return { lists, isBlocked }
}

export function listsOf(
  devices: readonly Pick<MediaDeviceInfo, 'kind' | 'deviceId' | 'label'>[],
): DeviceLists {
  const ofKind = (kind: MediaDeviceKind) =>
    devices
      // Some platforms list the system's own device once more, under the id that stands for it here.
      .filter(device => device.kind === kind && device.deviceId && device.deviceId !== SYSTEM_DEFAULT)
      .map(({ deviceId, label }, index) => ({ id: deviceId, label: label || `${kinds[kind]} ${index + 1}` }))
  return {
    audioinput: ofKind('audioinput'),
    audiooutput: ofKind('audiooutput'),
    videoinput: ofKind('videoinput'),
  }
}
