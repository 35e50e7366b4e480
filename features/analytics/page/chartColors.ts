/** Charts mean the same by them everywhere, in both themes. */
export const DIRECTION_COLORS = { inbound: '#007AFF', outbound: '#8B5CF6', missed: '#EF4444' } as const

export const OUTCOME_COLORS = { connected: '#007AFF', missed: '#EF4444', 'no answer': '#F59E0B' } as const

export const OUTCOME_LABELS: Partial<Record<string, { label: string; color: string }>> = {
  connected: { label: 'Connected', color: OUTCOME_COLORS.connected },
  missed: { label: 'Missed', color: OUTCOME_COLORS.missed },
  'no answer': { label: 'No answer', color: OUTCOME_COLORS['no answer'] },
}

export const OTHER_COLOR = '#94A3B8'
