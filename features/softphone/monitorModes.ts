/** Dialled in front of a call leg's uuid, it joins that leg unheard. */
export const EAVESDROP_FEATURE_CODE = '*33'

export type MonitorMode = 'listen' | 'operator' | 'caller' | 'both'

/** Whose leg is watched: a team member's or the outside party's. */
export type MonitorSide = 'agent' | 'peer'

export interface MonitorModeOption {
  mode: MonitorMode
  label: string
  shortLabel: string
  description: string
}

const LISTEN: MonitorModeOption = {
  mode: 'listen',
  label: 'Listen only',
  shortLabel: 'Listen',
  description: 'Monitor silently. Neither the agent nor the customer will hear you.',
}

export const MONITOR_MODES: readonly MonitorModeOption[] = [
  LISTEN,
  {
    mode: 'operator',
    label: 'Talk to agent',
    shortLabel: 'Whisper',
    description: 'Coach the agent privately. The customer will not hear you.',
  },
  {
    mode: 'caller',
    label: 'Talk to customer',
    shortLabel: 'Caller',
    description: 'Speak to the customer only. The agent will not hear you.',
  },
  {
    mode: 'both',
    label: 'Talk to both',
    shortLabel: 'Barge',
    description: 'Join as a third participant. Both the agent and the customer hear you.',
  },
]

/** The PBX counts from the watched leg: 1 talks to the other end of it, 2 to the leg itself. */
export function monitorModeDigit(mode: MonitorMode, side: MonitorSide = 'agent'): string {
  if (mode === 'listen') return '0'
  if (mode === 'both') return '3'
  return (mode === 'operator') === (side === 'agent') ? '2' : '1'
}

export function monitorModeOption(mode: MonitorMode | undefined): MonitorModeOption {
  return MONITOR_MODES.find(option => option.mode === mode) ?? LISTEN
}

export function monitorModeTitle(mode: MonitorMode | undefined): string {
  switch (mode) {
    case 'operator':
      return 'Talking to agent'
    case 'caller':
      return 'Talking to customer'
    case 'both':
      return 'Talking to both'
    default:
      return 'Listening only'
  }
}

export function monitorModeHint(mode: MonitorMode | undefined): string {
  return monitorModeOption(mode).description
}

export function isTalkMode(mode: MonitorMode | undefined): boolean {
  return mode !== undefined && mode !== 'listen'
}
