import { SelectRow } from '@/ui/controls/SelectRow'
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
        <SelectRow
          key={type}
          {...kinds[type]}
          aria-label={`${kinds[type].label} duration`}
          value={toText(durations[type])}
          options={NOTIFICATION_DURATION_OPTIONS.map(({ value, label }) => ({ value: toText(value), label }))}
          onValueChange={value => setDuration(type, toSeconds(value))}
          controlClassName="w-40"
        />
      ))}
    </SettingsGroup>
  )
}
