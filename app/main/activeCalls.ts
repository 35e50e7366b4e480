import type { HostCall } from '../../bridge/messages'

/** The main page's live calls, as it last told them. */
let activeCalls: readonly HostCall[] = []

export const getActiveCalls = () => activeCalls

export function setActiveCalls(calls: readonly HostCall[]): void {
  activeCalls = calls
}

/** Adds a call, or replaces the one with its id in place. */
export function putActiveCall(call: HostCall): void {
  const known = activeCalls.some(({ id }) => id === call.id)
  activeCalls = known ? activeCalls.map(old => (old.id === call.id ? call : old)) : [...activeCalls, call]
}

export function removeActiveCall(callId: unknown): void {
  activeCalls = activeCalls.filter(({ id }) => id !== callId)
}

export function isCall(value: unknown): value is HostCall {
  return typeof value === 'object' && value !== null && typeof (value as HostCall).id === 'string'
}
