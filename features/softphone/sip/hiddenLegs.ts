import { SessionState } from 'sip.js'
import type { HidingReason, IncomingLeg } from './incomingLeg'

interface HiddenLeg {
  leg: IncomingLeg
  reason: HidingReason
  stopWatching(): void
}

interface Promotion {
  legs: readonly HiddenLeg[]
  timer: ReturnType<typeof setTimeout>
}

/**
 * Further legs of a call that is on screen. They get no answer and ring on unseen:
 * when the visible leg is gone and one of them still rings, it was a call of its own.
 */
export class HiddenLegs {
  private readonly behind = new Map<string, HiddenLeg[]>()
  private readonly promotions = new Set<Promotion>()

  /** `show` puts a leg on screen and gives the new call's id; without an agent it gives none. */
  constructor(private readonly show: (leg: IncomingLeg) => string | undefined) {}

  hide(callId: string, leg: IncomingLeg, reason: HidingReason): void {
    const { stateChange } = leg.invitation
    const watch = (state: SessionState) => {
      if (state === SessionState.Terminated) this.forget(callId, hidden)
    }
    const hidden = { leg, reason, stopWatching: () => stateChange.removeListener(watch) }
    stateChange.addListener(watch)
    this.behind.set(callId, [...(this.behind.get(callId) ?? []), hidden])
  }

  reject(callId: string): void {
    rejectAll(this.take(callId))
  }

  /** Shows what still rings after that time. */
  promote(callId: string, delay: number): void {
    const legs = this.take(callId)
    if (legs.length === 0) return
    const promotion: Promotion = {
      legs,
      timer: setTimeout(() => {
        this.promotions.delete(promotion)
        this.showRinging(callId, legs)
      }, delay),
    }
    this.promotions.add(promotion)
  }

  dropPromotions(): void {
    for (const { legs, timer } of this.promotions) {
      clearTimeout(timer)
      rejectAll(legs)
    }
    this.promotions.clear()
  }

  private showRinging(formerCallId: string, legs: readonly HiddenLeg[]): void {
    const [first, ...rest] = legs.filter(isRinging)
    if (!first) return
    const { leg, reason } = first
    const callId = this.show(leg)
    if (!callId) return rejectAll([first, ...rest])
    console.warn(
      `[SipService] Hidden leg from ${leg.remoteNumber} (${reason}) still ringing after ${formerCallId} — showing it`,
    )
    for (const { leg } of rest) this.hide(callId, leg, 'sibling')
  }

  private take(callId: string): readonly HiddenLeg[] {
    const legs = this.behind.get(callId) ?? []
    this.behind.delete(callId)
    for (const { stopWatching } of legs) stopWatching()
    return legs
  }

  private forget(callId: string, gone: HiddenLeg): void {
    gone.stopWatching()
    this.behind.set(
      callId,
      (this.behind.get(callId) ?? []).filter(hidden => hidden !== gone),
    )
  }
}

function isRinging({ leg }: HiddenLeg): boolean {
  const { state } = leg.invitation
  return state === SessionState.Initial || state === SessionState.Establishing
}

function rejectAll(legs: readonly HiddenLeg[]): void {
  for (const { leg } of legs.filter(isRinging)) {
    leg.invitation.reject().catch(error => {
      console.warn('[SipService] Rejecting duplicate incoming leg failed:', error.message)
    })
  }
}
