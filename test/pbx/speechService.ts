import type { Page, WebSocketRoute } from 'playwright-core'
import deployment from '@/deployment.json'

export interface SpeechConnection {
  parameters: URLSearchParams
  /** Frames of sound received. */
  frames: { commit: boolean; sample_rate: number; audio_base_64: string }[]
  isOpen: boolean
  /** Says something as the service does. */
  say(type: string, members?: object): void
  drop(): void
}

/** Stands in for the speech service in one page: it knows one key and says what the test says. */
export async function serveSpeech(page: Page, knownKey: string) {
  const { apiUrl, realtimeUrl } = deployment.elevenlabs
  const connections: SpeechConnection[] = []
  const keys: (string | null)[] = []
  let isReachable = true

  await page.route(`${apiUrl}/v1/single-use-token/**`, async route => {
    const key = await route.request().headerValue('xi-api-key')
    keys.push(key)
    if (!isReachable) return route.abort()
    const status = key === knownKey ? 200 : 401
    await route.fulfill({ status, json: { token: `token-${keys.length}` } })
  })
  await page.routeWebSocket(
    url => url.href.startsWith(realtimeUrl),
    (socket: WebSocketRoute) => {
      const connection: SpeechConnection = {
        parameters: new URL(socket.url()).searchParams,
        frames: [],
        isOpen: true,
        say: (type, members) => socket.send(JSON.stringify({ message_type: type, ...members })),
        drop() {
          connection.isOpen = false
          void socket.close({ code: 1011 })
        },
      }
      socket.onMessage(text => void connection.frames.push(JSON.parse(text.toString())))
      socket.onClose(() => {
        connection.isOpen = false
      })
      connections.push(connection)
      connection.say('session_started', { session_id: 'one' })
    },
  )
  return {
    connections,
    /** The key of every token request. */
    keys,
    setReachable(reachable: boolean) {
      isReachable = reachable
    },
  }
}
