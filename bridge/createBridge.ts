import type { IpcRenderer } from 'electron'
import * as allNames from './messageNames'
import { type DesktopBridge, type HostMessages, SUBSCRIPTIONS } from './messages'

type Link = Pick<IpcRenderer, 'send' | 'invoke' | 'on' | 'removeListener'>
type Generic = Pick<DesktopBridge, 'platform' | 'send' | 'invoke' | 'on'>

interface Names {
  pageMessages: object
  pageRequests: object
  hostMessages: object
}

/** The one object through which a page reaches the host. It keeps to the messages of the tables. */
export function createBridge(host: Link, platform: string, names: Names = allNames): DesktopBridge {
  const { pageMessages, pageRequests, hostMessages } = names
  const listened: (keyof HostMessages)[] = []
  const tellSubscriptions = () => host.send(SUBSCRIPTIONS, listened)
  // The page before this one may have listened to more.
  tellSubscriptions()

  const bridge: Generic = {
    platform,
    send(message, ...payload) {
      if (Object.hasOwn(pageMessages, message)) host.send(message, ...payload)
    },
    async invoke(message, ...payload) {
      if (!Object.hasOwn(pageRequests, message)) throw new Error(`No such request: ${message}`)
      return host.invoke(message, ...payload)
    },
    on(message, callback) {
      if (!Object.hasOwn(hostMessages, message)) return () => {}
      // The payload alone: the event would lead the page to the sender.
      const listener: Parameters<Link['on']>[1] = (_event, payload) => callback(payload)
      host.on(message, listener)
      listened.push(message)
      tellSubscriptions()
      let active = true
      return () => {
        if (!active) return
        active = false
        host.removeListener(message, listener)
        listened.splice(listened.indexOf(message), 1)
        tellSubscriptions()
      }
    },
  }
  return { ...bridge, ...namedOperations(bridge) }
}

function namedOperations({ send, invoke, on }: Generic): Omit<DesktopBridge, keyof Generic> {
  return {
    windowControl: action => send('window-control', action),
    answerCall: callId => send('answer-call', callId),
    rejectCall: callId => send('reject-call', callId),
    hangupCall: callId => send('hangup-call', callId),
    toggleHold: callId => send('toggle-hold', callId),
    toggleMute: callId => send('toggle-mute', callId),
    sendDTMF: (callId, tone) => send('send-dtmf', { callId, tone }),
    transferCall: (callId, extension) => send('transfer-call', { callId, extension }),
    deflectCall: (callId, extension) => send('deflect-call', { callId, extension }),
    callFollowUp: (callId, kind) => send('call-follow-up', { callId, kind }),
    closeCallWindow: () => send('close-call-window'),
    dismissNotification: id => send('dismiss-notification', id),
    closeNotificationWindow: () => send('close-notification-window'),
    openMeetWindow: data => invoke('open-meet-window', data),
    closeMeetWindow: () => send('close-meet-window'),
    openExternal: url => send('open-external', url),
    setUnreadBadge: (count, overlayDataUrl) => send('unread-badge', { count, overlayDataUrl }),
    checkForUpdates: () => send('check-for-updates'),
    installUpdate: () => send('install-update'),
    sipConnect: server => invoke('sip-connect', server),
    sipDisconnect: () => send('sip-disconnect'),
    sipSend: msg => invoke('sip-send', msg),
    relayAnswer: (sessionId, remoteSdp) => invoke('relay-answer', { sessionId, remoteSdp }),
    relayOffer: (sessionId, serverAddress) => invoke('relay-offer', { sessionId, serverAddress }),
    relaySetRemote: (sessionId, remoteSdp) => invoke('relay-set-remote', { sessionId, remoteSdp }),
    relayBrowserAnswer: (sessionId, sdp) => invoke('relay-browser-answer', { sessionId, sdp }),
    relayRenegotiate: (sessionId, remoteSdp, isAnswer) =>
      invoke('relay-renegotiate', { sessionId, remoteSdp, isAnswer }),
    relayLocalOffer: (sessionId, hold) => invoke('relay-local-offer', { sessionId, hold }),
    relayLocalDirection: (sessionId, sdp) => invoke('relay-local-direction', { sessionId, sdp }),
    relayClose: sessionId => invoke('relay-close', { sessionId }),
    relayStats: sessionId => invoke('relay-stats', { sessionId }),
    onSipRx: callback => on('sip-rx', callback),
    onSipState: callback => on('sip-state', callback),
  }
}
