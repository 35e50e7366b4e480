import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { persistOptions } from '@/core/persistedStore'

/** The device that the system itself would choose. */
export const SYSTEM_DEFAULT = 'default'

interface MediaDevices {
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
  const chosen = audioInputId && audioInputId !== SYSTEM_DEFAULT
  return {
    echoCancellation,
    noiseSuppression,
    autoGainControl,
    ...(chosen && { deviceId: { exact: audioInputId } }),
  }
}

/** The speaker of calls; empty text means the system's own. */
export function getSpeakerSinkId(): string {
  const { audioOutputId } = useMediaDevicesStore.getState()
  return audioOutputId && audioOutputId !== SYSTEM_DEFAULT ? audioOutputId : ''
}
