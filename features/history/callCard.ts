import { Check, type LucideIcon, Phone, PhoneMissed } from 'lucide-react'
import { formatCallDuration } from '@/features/softphone/callTiming'
import type { ConversationItem } from './historyRecords'

type Call = Pick<ConversationItem, 'direction' | 'missed' | 'recordingType' | 'duration' | 'talkSeconds'>

interface CallWords {
  kind: 'done' | 'missed' | 'ringing'
  title: string
  status: string
}

export const callIcons: Record<CallWords['kind'], LucideIcon> = {
  done: Check,
  missed: PhoneMissed,
  ringing: Phone,
}

/** What the history says of a call. With 0 seconds of talk nobody answered, however long it rang. */
export function callCardOf({ direction, missed, recordingType, duration, talkSeconds }: Call): CallWords {
  const seconds = talkSeconds ?? duration ?? 0
  const isAnswered = seconds > 0
  const isInVain = direction === 'outbound' && !isAnswered
  const isMissed = Boolean(missed) && !recordingType
  const isVoicemail = recordingType === 'voicemail'
  const time = formatCallDuration(Math.floor(seconds))
  return {
    kind: recordingType ? 'done' : isMissed || isInVain ? 'missed' : isAnswered ? 'done' : 'ringing',
    title: firstOf(
      [isVoicemail, 'Voicemail'],
      [isMissed, 'Missed call'],
      [isInVain, 'Outbound call'],
      [recordingType || isAnswered, 'Call ended'],
      [true, 'Call'],
    ),
    status: firstOf(
      [isMissed, 'Missed'],
      [isInVain, 'Not answered'],
      [isVoicemail, `Voicemail · ${time}`],
      [recordingType || isAnswered, `Answered · ${time}`],
      [true, 'Incoming call'],
    ),
  }
}

function firstOf(...texts: [when: unknown, text: string][]): string {
  return texts.find(([when]) => when)![1]
}
