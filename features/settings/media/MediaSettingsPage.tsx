import { Save, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { type MediaDevices, useMediaDevicesStore } from '@/features/softphone/mediaDevicesStore'
import { Button } from '@/ui/controls/Button'
import { SwitchRow } from '@/ui/controls/SwitchRow'
import { NATIVE_BUTTON_CLASS, NativePageBody, NativePageHeader, NativeSection } from '@/ui/native'
import { CameraPreview } from './CameraPreview'
import { DevicePicker } from './DevicePicker'
import { MicLevelMeter } from './MicLevelMeter'
import { SpeakerTest } from './SpeakerTest'
import { useDevices } from './useDevices'

const enhancements = [
  { name: 'echoCancellation', label: 'Echo cancellation', hint: 'Prevent audio echo during calls.' },
  { name: 'noiseSuppression', label: 'Noise suppression', hint: 'Reduce background noise.' },
  { name: 'autoGainControl', label: 'Auto gain control', hint: 'Automatically adjust microphone volume.' },
] as const

/** Chooses and tries microphone, speaker and camera. Calls take what is saved, from the next one on. */
export default function MediaSettingsPage() {
  const { set, ...saved } = useMediaDevicesStore()
  const [chosen, setChosen] = useState<MediaDevices>(saved)
  const { lists, isBlocked } = useDevices()

  const change = (changes: Partial<MediaDevices>) => setChosen(chosen => ({ ...chosen, ...changes }))
  const isDirty = (Object.keys(saved) as (keyof MediaDevices)[]).some(name => chosen[name] !== saved[name])
  const { audioInputId, echoCancellation, noiseSuppression, autoGainControl } = chosen

  return (
    <>
      <NativePageHeader
        title="Media settings"
        description="Configure audio and video devices"
        actions={
          <Button className={NATIVE_BUTTON_CLASS} disabled={!isDirty} onClick={() => set(chosen)}>
            <Save />
            Save changes
          </Button>
        }
      />
      <NativePageBody>
        {isBlocked && (
          <p role="alert" className="flex gap-2 rounded-lg bg-hold/12 px-3 py-2.5 text-hold">
            <TriangleAlert className="mt-px size-4 shrink-0" />
            Microphone access is blocked, so device names and the live meter can't be shown. Grant access in
            your system settings.
          </p>
        )}
        <NativeSection
          title="Audio devices"
          description="Pick the microphone and speaker used for calls, then test them below."
        >
          <div>
            <DevicePicker
              label="Microphone"
              hint="Input device for calls."
              placeholder="Select microphone"
              devices={lists?.audioinput}
              value={audioInputId}
              onChange={audioInputId => change({ audioInputId })}
            />
            <MicLevelMeter {...{ audioInputId, echoCancellation, noiseSuppression, autoGainControl }} />
          </div>
          <div>
            <DevicePicker
              label="Speaker"
              hint="Output device for audio."
              placeholder="Select speaker"
              devices={lists?.audiooutput}
              value={chosen.audioOutputId}
              onChange={audioOutputId => change({ audioOutputId })}
            />
            <SpeakerTest deviceId={chosen.audioOutputId} />
          </div>
        </NativeSection>
        <NativeSection title="Video" description="Choose the camera used for video meetings and preview it.">
          <div>
            <DevicePicker
              label="Camera"
              hint="Video input device."
              placeholder="Select camera"
              devices={lists?.videoinput}
              value={chosen.videoInputId}
              onChange={videoInputId => change({ videoInputId })}
            />
            <CameraPreview deviceId={chosen.videoInputId} />
          </div>
        </NativeSection>
        <NativeSection
          title="Audio processing"
          description="Browser enhancements applied to your microphone during calls."
        >
          {enhancements.map(({ name, label, hint }) => (
            <SwitchRow
              key={name}
              label={label}
              hint={hint}
              aria-label={`Toggle ${label.toLowerCase()}`}
              checked={chosen[name]}
              onCheckedChange={isOn => change({ [name]: isOn })}
            />
          ))}
        </NativeSection>
      </NativePageBody>
    </>
  )
}
