import { isAxiosError } from 'axios'
import { type CallFlow, callFlowApi, summaryInstructionsApi } from '../../numbersClient'

export const ALL_OFF = { recordCallAutomatically: false, playRecordingNotification: false, transcript: false }
export type CallSwitches = typeof ALL_OFF

export interface CallFlowSettings extends CallSwitches {
  id: number
}

export const CALL_SWITCHES = [
  { name: 'recordCallAutomatically', label: 'Record calls automatically' },
  { name: 'playRecordingNotification', label: 'Play recording notification' },
  { name: 'transcript', label: 'Transcribe calls' },
] as const satisfies readonly { name: keyof CallSwitches; label: string }[]

const settingsOf = (flow: CallFlow): CallFlowSettings => ({
  id: flow.id,
  recordCallAutomatically: flow.recordCallAutomatically ?? false,
  playRecordingNotification: flow.playRecordingNotification ?? false,
  transcript: flow.transcript ?? false,
})

/** Null when the number has no call flow. */
export async function loadCallFlowSettings(number: string): Promise<CallFlowSettings | null> {
  try {
    return settingsOf(await callFlowApi.getByNumber(number))
  } catch {
    return null
  }
}

/** Those that are left out stay as they are, or as another administrator has just set them. */
export async function saveCallFlowSettings(id: number, switches: Partial<CallSwitches>): Promise<void> {
  await callFlowApi.update(id, switches)
}

/** Fails for a number without a call flow. */
export async function applyCallFlowSettings(number: string, switches: CallSwitches): Promise<void> {
  const { id } = await callFlowApi.getByNumber(number)
  await saveCallFlowSettings(id, switches)
}

export interface SummaryInstructions {
  text: string
  exists: boolean
}

/**
 * A refusal means that there are none yet. But where the service did not answer, or broke down, there
 * may be a text that nobody has seen, and saving would replace it: that fails.
 */
export async function loadSummaryInstructions(number: string): Promise<SummaryInstructions> {
  try {
    const { item } = await summaryInstructionsApi.get(number)
    return { text: item?.instructions ?? '', exists: true }
  } catch (failure) {
    const status = isAxiosError(failure) ? failure.response?.status : undefined
    if (status === undefined || status >= 500) throw failure
    return { text: '', exists: false }
  }
}

/** An empty text takes the instructions away. */
export async function saveSummaryInstructions(number: string, text: string, exists: boolean): Promise<void> {
  if (text.trim()) await summaryInstructionsApi[exists ? 'update' : 'create'](number, text)
  else if (exists) await summaryInstructionsApi.delete(number)
}
