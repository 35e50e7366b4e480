import { escapeHtml } from '@/core/text/escapeHtml'
import { htmlToPlainText } from '@/core/text/text'

/** A line of a room that tells of a video meeting. */
export interface MeetMessage {
  type: 'start' | 'end'
  text: string
  /** The meeting's own name; members join by it. */
  room: string
}

const forms: readonly [MeetMessage['type'], RegExp][] = [
  ['start', /^<meet\s+room="(?<room>[\w-]+)">(?<text>.+)<\/meet>$/s],
  ['end', /^<meet\s+event="end"\s+room="(?<room>[\w-]+)">(?<text>.+)<\/meet>$/s],
  // As older versions wrote it
  ['start', /^<meet>(?<text>.+)\s(?<room>[\w-]+)<\/meet>$/s],
]

/** Nothing for an ordinary message. */
export function parseMeetMessage(message: string | null | undefined): MeetMessage | undefined {
  const whole = message?.trim()
  if (!whole?.startsWith('<meet')) return
  for (const [type, form] of forms) {
    const { text, room } = form.exec(whole)?.groups ?? {}
    if (text && room) return { type, text: htmlToPlainText(text), room }
  }
}

export const meetingStarted = (room: string, name: string): string =>
  `<meet room="${room}">${escapeHtml(name)} started a meeting.</meet>`

export const meetingEnded = (room: string, name: string): string =>
  `<meet event="end" room="${room}">${escapeHtml(name)} ended the meeting</meet>`
