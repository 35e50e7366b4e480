import { Play, Square, Upload, X } from 'lucide-react'
import { useRef } from 'react'
import { toast } from 'sonner'
import {
  CHANNEL_SOUNDS,
  chooseSound,
  keepOwnFile,
  type SoundChannel,
  useNotificationSoundStore,
} from '@/core/sound/notificationSounds'
import { IconButton } from '@/ui/controls/IconButton'
import { OptionSelect } from '@/ui/controls/OptionSelect'
import { Switch } from '@/ui/controls/Switch'
import { NATIVE_FIELD_CLASS, NativeRow } from '@/ui/native'
import { SettingsGroup } from './SettingsGroup'
import { useSoundPreview } from './useSoundPreview'

const rows: readonly { channel: SoundChannel; label: string; hint: string }[] = [
  { channel: 'incomingCall', label: 'Incoming call', hint: 'Ringtone for incoming calls' },
  { channel: 'sms', label: 'SMS', hint: 'Tone for incoming text messages' },
  { channel: 'chat', label: 'Chat', hint: 'Sound for new chat messages' },
  { channel: 'dms', label: 'Direct messages', hint: 'Sound for incoming DMs' },
]

export function SoundSettings() {
  const { previewed, toggle, stop } = useSoundPreview()
  return (
    <SettingsGroup text="Choose a sound for each notification type or upload your own audio file.">
      {rows.map(({ channel, label, hint }) => (
        <NativeRow
          key={channel}
          label={label}
          hint={hint}
          controlClassName="w-auto max-w-full items-center gap-1.5 @max-xs:flex-wrap @max-xs:justify-start"
        >
          {channel === 'incomingCall' && <RepeatSwitch />}
          <SoundChoice channel={channel} label={label} onChoose={stop} />
          <PreviewButton
            channel={channel}
            label={label}
            isPlaying={previewed === channel}
            onToggle={() => toggle(channel)}
          />
          <UploadButton channel={channel} label={label} onChoose={stop} />
        </NativeRow>
      ))}
    </SettingsGroup>
  )
}

function RepeatSwitch() {
  const isOn = useNotificationSoundStore(s => s.sounds.incomingCall.repeat)
  const { setRepeat } = useNotificationSoundStore.getState()
  return (
    <span className="mr-2 flex items-center gap-2 text-xs text-muted-foreground">
      Repeat
      <Switch
        aria-label="Repeat incoming call until answered"
        checked={isOn}
        onCheckedChange={on => setRepeat('incomingCall', on)}
      />
    </span>
  )
}

interface ChannelProps {
  channel: SoundChannel
  label: string
}

interface ChoiceProps extends ChannelProps {
  /** Ends the preview of what was chosen before. */
  onChoose(): void
}

function SoundChoice({ channel, label, onChoose }: ChoiceProps) {
  const { selectedSound, customFileName } = useNotificationSoundStore(s => s.sounds[channel])
  const choose = (id: string) => {
    onChoose()
    void chooseSound(channel, id)
  }
  if (customFileName) {
    return (
      <span className="flex h-7 w-40 min-w-0 items-center @max-xs:w-28 gap-1 rounded-md bg-foreground/6 pl-2 text-ui">
        <span className="min-w-0 flex-1 truncate" title={customFileName}>
          {customFileName}
        </span>
        <IconButton
          label={`Remove ${customFileName}`}
          className="[&_svg]:size-3.5"
          onClick={() => choose('default')}
        >
          <X />
        </IconButton>
      </span>
    )
  }
  return (
    <OptionSelect
      aria-label={`${label} sound`}
      value={selectedSound}
      options={CHANNEL_SOUNDS[channel].map(sound => ({ value: sound.id, label: sound.label }))}
      onValueChange={choose}
      className={`${NATIVE_FIELD_CLASS} w-40 min-w-0 @max-xs:w-28`}
    />
  )
}

interface PreviewButtonProps extends ChannelProps {
  isPlaying: boolean
  onToggle(): void
}

function PreviewButton({ channel, label, isPlaying, onToggle }: PreviewButtonProps) {
  const isSilent = useNotificationSoundStore(s => s.sounds[channel].selectedSound === 'none')
  return (
    <IconButton
      label={`${isPlaying ? 'Stop' : 'Preview'} ${label} sound`}
      disabled={isSilent}
      onClick={onToggle}
    >
      {isPlaying ? <Square /> : <Play />}
    </IconButton>
  )
}

function UploadButton({ channel, label, onChoose }: ChoiceProps) {
  const chooser = useRef<HTMLInputElement>(null)

  async function take(file: File | undefined) {
    // Cleared, so that the same file can be chosen again.
    chooser.current!.value = ''
    if (!file) return
    onChoose()
    try {
      await keepOwnFile(channel, file)
    } catch {
      toast.error(`Failed to save ${file.name}.`)
    }
  }

  return (
    <>
      <IconButton label={`Upload a sound for ${label}`} onClick={() => chooser.current?.click()}>
        <Upload />
      </IconButton>
      <input
        ref={chooser}
        type="file"
        accept="audio/*"
        hidden
        aria-label={`Sound file for ${label}`}
        onChange={event => void take(event.target.files?.[0])}
      />
    </>
  )
}
