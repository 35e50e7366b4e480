import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { persistOptions } from '@/core/persistedStore'

/** The device that the system itself would choose. */
export const SYSTEM_DEFAULT = 'default'

export interface MediaDevices {
  audioInputId: string
  audioOutputId: string
  videoInputId: string
  echoCancellation: boolean
  noiseSuppression: boolean
  autoGainControl: boolean
}

interface MediaDevicesState extends MediaDevices {
  set(changes: Partial<MediaDevices>): void
}

/** Asks for the chosen device and no other; the system's own is left to the system. */
export function exactDevice(id: string): Pick<MediaTrackConstraints, 'deviceId'> {
  return id && id !== SYSTEM_DEFAULT ? { deviceId: { exact: id } } : {}
}

export const useMediaDevicesStore = create<MediaDevicesState>()(
  persist(
    set => ({
      audioInputId: SYSTEM_DEFAULT,
      audioOutputId: SYSTEM_DEFAULT,
      videoInputId: SYSTEM_DEFAULT,
      echoCancellation: true,
      noiseSuppression: true,
      autoGainControl: true,
      set: changes => set(changes),
    }),
    persistOptions({
      name: 'marnu-media-devices',
      version: 1,
      partialize: ({ set: _, ...devices }): MediaDevices => devices,
    }),
  ),
)

/** The microphone as a call asks for it. */
export function getAudioConstraints(): MediaTrackConstraints {
  const { audioInputId, echoCancellation, noiseSuppression, autoGainControl } =
    useMediaDevicesStore.getState()
  return { echoCancellation, noiseSuppression, autoGainControl, ...exactDevice(audioInputId) }
}

/** The speaker of calls; empty text means the system's own. */
export function getSpeakerSinkId(): string {
  const { audioOutputId } = useMediaDevicesStore.getState()
  return audioOutputId && audioOutputId !== SYSTEM_DEFAULT ? audioOutputId : ''
}

/** The name of the chosen camera, for pages of others: there it has another id. */
export async function cameraName(): Promise<string | undefined> {
  const { videoInputId } = useMediaDevicesStore.getState()
  if (!videoInputId || videoInputId === SYSTEM_DEFAULT) return undefined
  const devices = await navigator.mediaDevices?.enumerateDevices().catch(() => [])
  return devices?.find(({ deviceId }) => deviceId === videoInputId)?.label || undefined
}
