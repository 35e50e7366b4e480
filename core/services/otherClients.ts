import { config } from '../config'
import { createServiceClient } from './serviceClients'

/** Conversations, their items and pins. */
export const historyClient = createServiceClient(config.api.historyUrl)

/** Text messages on their way to the telecom provider, and their media. */
export const cdrHandlerClient = createServiceClient(config.api.cdrHandlerUrl)

/** Call summaries, text processing and voices. */
export const transcriptClient = createServiceClient(config.api.transcriptUrl)

/** Call flows of numbers and desk phones. */
export const pbxClient = createServiceClient(config.api.freeswitchUrl)

/** The conversations that could be loaded, in the order of their ids. */
export async function getConversationsByIds<Conversation>(
  ids: readonly (string | number)[],
): Promise<Conversation[]> {
  const answers = await Promise.allSettled(
    ids.map(id => historyClient.get<Conversation>(`/api/conversations/${encodeURIComponent(id)}`)),
  )
  return answers.flatMap(answer => (answer.status === 'fulfilled' ? [answer.value.data] : []))
}

export interface SummaryInstructions {
  item?: { instructions?: string }
}

const instructionsPath = (number: string) => `/api/summary-instructions/${encodeURIComponent(number)}`

/** What a call summary of a number should pay attention to. A failed `get` means that there is nothing yet. */
export const summaryInstructionsApi = {
  async get(number: string): Promise<SummaryInstructions> {
    return (await transcriptClient.get(instructionsPath(number))).data
  },
  async create(number: string, instructions: string): Promise<SummaryInstructions> {
    return (await transcriptClient.post('/api/summary-instructions', { number, instructions })).data
  },
  async update(number: string, instructions: string): Promise<SummaryInstructions> {
    return (await transcriptClient.put(instructionsPath(number), { instructions })).data
  },
  async delete(number: string): Promise<unknown> {
    return (await transcriptClient.delete(instructionsPath(number))).data
  },
}

export const textProcessingApi = {
  async correct(text: string): Promise<{ result: string }> {
    return (await transcriptClient.post('/api/text-correction', { text })).data
  },
  async rewrite(text: string, instructions: string): Promise<{ result: string }> {
    return (await transcriptClient.post('/api/text-rewrite', { text, instructions })).data
  },
}

export interface Voice {
  voiceId: string
  name: string
  gender?: string | null
  accent?: string | null
  previewUrl?: string | null
}

export const ttsVoicesApi = {
  async list(): Promise<Voice[]> {
    return (await transcriptClient.get('/api/text-to-speech/voices')).data.voices
  },
}

/** How the PBX treats calls of a number; an absent flag counts as false. */
export interface CallFlow {
  id: number
  recordCallAutomatically?: boolean
  playRecordingNotification?: boolean
  transcript?: boolean
}

/** A failed `getByNumber` means that the number has no call flow. */
export const callFlowApi = {
  async getByNumber(number: string): Promise<CallFlow> {
    const path = `/api/call_flows/by-number/${encodeURIComponent(number)}`
    return (await pbxClient.get(path, { headers: { Accept: 'application/ld+json' } })).data
  },
  async update(id: number, patch: Partial<CallFlow>): Promise<CallFlow> {
    const headers = { 'Content-Type': 'application/merge-patch+json' }
    return (await pbxClient.patch(`/api/call_flows/${id}`, patch, { headers })).data
  },
}

/** Notifier events. */
export const CALENDAR_EVENTS_CHANGED = 'calendar.events.changed'
export const CALENDAR_CALENDARS_CHANGED = 'calendar.calendars.changed'
export const CALENDAR_SYNC_READY = 'calendar.sync.ready'

/** Window event: connecting a calendar account has finished. */
export const CALENDAR_OAUTH_CONNECTED = 'marnu:calendar-oauth-connected'
