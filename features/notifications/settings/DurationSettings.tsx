import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@/ui/controls/Select'
import { NATIVE_FIELD_CLASS, NativeRow } from '@/ui/native'
import {
  NOTIFICATION_DURATION_OPTIONS,
  type NoticeType,
  useNotificationDurationStore,
} from '../noticeDurations'
import { SettingsGroup } from './SettingsGroup'

const kinds: Record<NoticeType, { label: string; hint: string }> = {
  sms: { label: 'SMS', hint: 'Incoming text messages.' },
  chat: { label: 'Chat', hint: 'New chat and direct messages.' },
  email: { label: 'Email', hint: 'New emails.' },
  task: { label: 'Tasks', hint: 'Tasks assigned to you.' },
  calendar: { label: 'Calendar', hint: 'Upcoming event reminders.' },
}

const types = Object.keys(kinds) as NoticeType[]

// The kit's select knows texts alone.
const toText = (seconds: number | null) => (seconds === null ? 'never' : String(seconds))
const toSeconds = (text: string) => (text === 'never' ? null : Number(text))

export function DurationSettings() {
  const durations = useNotificationDurationStore(s => s.durations)
  const { setDuration } = useNotificationDurationStore.getState()
  return (
    <SettingsGroup text="How long desktop notifications stay on screen. Hovering a notification pauses its timer.">
      {types.map(type => (
        <NativeRow key={type} {...kinds[type]} controlClassName="w-40">
          <Select
            value={toText(durations[type])}
            onValueChange={value => setDuration(type, toSeconds(value))}
          >
            <SelectTrigger
              aria-label={`${kinds[type].label} duration`}
              className={`${NATIVE_FIELD_CLASS} w-full`}
            >
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {NOTIFICATION_DURATION_OPTIONS.map(option => (
                <SelectItem key={option.label} value={toText(option.value)}>
                  {option.label}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        </NativeRow>
      ))}
    </SettingsGroup>
  )
}
