import type { Session } from 'sip.js'
import { getSpeakerSinkId } from '../mediaDevicesStore'

/** What both media handlers, the stack's own and the relay's, tell of a call's sound. */
export interface CallMedia {
  peerConnection?: RTCPeerConnection
  onConnection?: (connection: RTCPeerConnection) => void
  /** Why there is none. */
  failure?: string
}

const mediaOf = ({ sessionDescriptionHandler }: Session) => sessionDescriptionHandler as CallMedia | undefined

/** The page's media connection of a call, whichever handler made it. */
export const connectionOf = (session: Session) => mediaOf(session)?.peerConnection

export const soundFailureOf = (session: Session) => mediaOf(session)?.failure

/** Calls back at once, or when the other side has answered an offer that our answer carried. */
export function whenConnected(session: Session, use: (connection: RTCPeerConnection) => void): void {
  const media = mediaOf(session)
  if (media?.peerConnection) use(media.peerConnection)
  else if (media) media.onConnection = use
}

/** It cannot carry sound any more, or not for the moment. */
export function isUnhealthy({ connectionState, iceConnectionState }: RTCPeerConnection): boolean {
  const bad = ['closed', 'failed', 'disconnected']
  return bad.includes(connectionState) || bad.includes(iceConnectionState)
}

export function isDead(connection: RTCPeerConnection | undefined): boolean {
  const dead = ['closed', 'failed']
  return (
    !connection || dead.includes(connection.connectionState) || dead.includes(connection.iceConnectionState)
  )
}

/** Plays what the other side says, also tracks that come later. */
export function playRemoteAudio(connection: RTCPeerConnection, callId: string): HTMLAudioElement {
  const speaker = new Audio()
  speaker.autoplay = true
  const sinkId = getSpeakerSinkId()
  if (sinkId) {
    speaker.setSinkId(sinkId).catch(error => {
      console.warn('[SipService] setSinkId failed for call:', callId, error.message)
    })
  }
  const play = (stream: MediaStream) => {
    speaker.srcObject = stream
    speaker.play().catch(error => {
      console.warn('[SipService] Audio autoplay blocked for call:', callId, error.message)
    })
  }
  connection.addEventListener('track', ({ streams, track }) => play(streams[0] ?? new MediaStream([track])))
  const [track] = remoteAudioTracks(connection)
  if (track) play(new MediaStream([track]))
  return speaker
}

export function remoteAudioTracks(connection: RTCPeerConnection | undefined): MediaStreamTrack[] {
  const tracks = connection?.getReceivers().map(({ track }) => track) ?? []
  return tracks.filter(({ kind, readyState }) => kind === 'audio' && readyState === 'live')
}

export function microphoneTracks(connection: RTCPeerConnection | undefined): MediaStreamTrack[] {
  const tracks = connection?.getSenders().map(({ track }) => track) ?? []
  return tracks.filter(track => track?.kind === 'audio') as MediaStreamTrack[]
}

/** Resolves once sound has a way to the other side, or never will have. */
export function soundSettled(connection: RTCPeerConnection, ended: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    const look = () => {
      const isPending = connection.connectionState === 'new' || connection.connectionState === 'connecting'
      if (isPending && !ended.aborted) return
      connection.removeEventListener('connectionstatechange', look)
      ended.removeEventListener('abort', look)
      resolve()
    }
    connection.addEventListener('connectionstatechange', look)
    ended.addEventListener('abort', look)
    look()
  })
}

/** Sends a tone as telephone event; false when this connection has no way to. */
export function insertTone(connection: RTCPeerConnection | undefined, tone: string): boolean {
  const dtmf = connection?.getSenders().find(({ track }) => track?.kind === 'audio')?.dtmf
  if (!dtmf?.canInsertDTMF) return false
  try {
    // Replaces what still waits to be played.
    dtmf.insertDTMF(dtmf.toneBuffer + tone)
    return true
  } catch (error) {
    console.warn('[SipService] insertDTMF failed, falling back to SIP INFO:', (error as Error).message)
    return false
  }
}
