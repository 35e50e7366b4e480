import type { ActiveCall } from '../activeCall'
import { isTalkMode, type MonitorMode, type MonitorSide, monitorModeDigit } from '../monitorModes'

export interface MonitorOptions {
  /** Shown as the name of the watched party. */
  label?: string
  side?: MonitorSide
  /** The PBX starts every monitor in "listen"; another mode follows as soon as the call is up. */
  mode?: MonitorMode
  audioMuted?: boolean
  /** Kept unchanged, for whoever started the monitor. */
  target?: unknown
}

interface Monitor {
  label: string | undefined
  side: MonitorSide
  /** In force on the PBX. */
  mode: MonitorMode
  pendingMode: MonitorMode | null
  pendingTimer?: ReturnType<typeof setTimeout>
  audioMuted: boolean
  target: unknown
}

interface Phone {
  getCall(id: string): ActiveCall | undefined
  /** Shows the call's record again, with what has changed here. */
  republish(id: string): void
  sendDTMF(id: string, tone: string): Promise<boolean>
  setPlaybackMuted(id: string, muted: boolean): void
}

/** A digit sent before the PBX has joined the two calls is lost. */
const MODE_DELAY = 750

/** What the phone knows about its monitor calls beyond the SIP call itself. */
export class CallMonitors {
  private readonly monitors = new Map<string, Monitor>()

  constructor(private readonly phone: Phone) {}

  start(id: string, options: MonitorOptions): void {
    this.monitors.set(id, {
      label: options.label,
      side: options.side ?? 'agent',
      mode: 'listen',
      pendingMode: options.mode && options.mode !== 'listen' ? options.mode : null,
      audioMuted: options.audioMuted ?? false,
      target: options.target,
    })
  }

  forget(id: string): void {
    clearTimeout(this.monitors.get(id)?.pendingTimer)
    this.monitors.delete(id)
  }

  decorate(call: ActiveCall): ActiveCall {
    const monitor = this.monitors.get(call.id)
    if (!monitor) return call
    return {
      ...call,
      isMonitor: true,
      monitorSide: monitor.side,
      monitorMode: monitor.pendingMode ?? monitor.mode,
      monitorTarget: monitor.target,
      monitorAudioMuted: monitor.audioMuted,
      ...(monitor.label && { remoteName: monitor.label }),
    }
  }

  /** Applies what was chosen before the call could take it. */
  applyWaiting(call: ActiveCall): void {
    const monitor = this.monitors.get(call.id)
    if (!monitor) return
    const waiting = monitor.pendingMode
    if (waiting && takesDigits(call)) {
      clearTimeout(monitor.pendingTimer)
      monitor.pendingTimer = setTimeout(() => {
        if (monitor.pendingMode === waiting) void this.setMode(call.id, waiting)
      }, MODE_DELAY)
    }
    if (call.state === 'active' || call.state === 'on-hold') {
      this.phone.setPlaybackMuted(call.id, monitor.audioMuted)
    }
  }

  async setMode(id: string, mode: MonitorMode): Promise<boolean> {
    const monitor = this.monitors.get(id)
    if (!monitor) return false
    const call = this.phone.getCall(id)
    if (!call || !takesDigits(call)) {
      monitor.pendingMode = mode === monitor.mode ? null : mode
    } else {
      if (mode !== monitor.mode && !(await this.phone.sendDTMF(id, monitorModeDigit(mode, monitor.side)))) {
        return false
      }
      monitor.mode = mode
      monitor.pendingMode = null
      if (isTalkMode(mode) && monitor.audioMuted) {
        monitor.audioMuted = false
        this.phone.setPlaybackMuted(id, false)
      }
    }
    this.phone.republish(id)
    return true
  }

  setAudioMuted(id: string, muted: boolean): void {
    const monitor = this.monitors.get(id)
    if (!monitor) return
    monitor.audioMuted = muted
    this.phone.setPlaybackMuted(id, muted)
    this.phone.republish(id)
  }
}

function takesDigits(call: ActiveCall): boolean {
  return call.state === 'active' && !call.isOnHold
}
