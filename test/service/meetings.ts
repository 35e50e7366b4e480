import type { Sessions } from './sessions.ts'
import type { WebServer } from './webServer.ts'
import { notFound, Refusal } from './webServer.ts'

/** Whoever has not been heard for so long has gone. */
const PATIENCE = 5000

/** The meeting server's script: a frame for each meeting, which reports when its user is ready to leave. */
const script = `
{
const server = document.currentScript.src
window.JitsiMeetExternalAPI = class {
  #frame = document.createElement('iframe')
  #listeners = []
  #hear = ({ source, data }) => {
    if (source === this.#frame.contentWindow && data === 'readyToClose') for (const heard of this.#listeners) heard()
  }
  constructor(domain, { roomName, parentNode, jwt = '', userInfo, onload }) {
    const query = new URLSearchParams({ jwt, name: userInfo.displayName })
    this.#frame.src = new URL('/' + roomName, server) + '?' + query
    this.#frame.allow = 'camera; microphone; display-capture; autoplay; fullscreen'
    this.#frame.title = 'Meeting'
    this.#frame.onload = onload
    window.addEventListener('message', this.#hear)
    parentNode.append(this.#frame)
  }
  addListener(event, listener) {
    if (event === 'readyToClose') this.#listeners.push(listener)
  }
  dispose() {
    window.removeEventListener('message', this.#hear)
    this.#frame.remove()
  }
}
}
`

const page = `<!doctype html>
<meta charset="utf-8">
<style>
  body { margin: 0; height: 100vh; display: grid; place-content: center; gap: 16px; justify-items: center; background: #101216; color: #fff; font: 16px system-ui }
  ul { display: flex; flex-wrap: wrap; gap: 12px; padding: 0; list-style: none }
  li { padding: 32px 24px; border-radius: 12px; background: #2a2e36 }
  button { padding: 8px 20px; border: 0; border-radius: 20px; background: #cf3439; color: #fff; font: inherit }
</style>
<h1>Meeting</h1>
<ul aria-label="Who takes part"></ul>
<button>Leave</button>
<script>
  const query = new URLSearchParams(location.search)
  const me = { id: crypto.randomUUID(), name: query.get('name') }
  const tell = method => fetch(location.pathname + '/people', {
    method, keepalive: true,
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(me),
  })
  async function follow() {
    const people = await (await tell('POST')).json()
    document.querySelector('ul').replaceChildren(...people.map(name => Object.assign(document.createElement('li'), { textContent: name })))
  }
  follow()
  setInterval(follow, 1000)
  addEventListener('pagehide', () => tell('DELETE'))
  document.querySelector('button').onclick = () => parent.postMessage('readyToClose', '*')
</script>
`

interface Participant {
  id: string
  name: string
  lastHeard: number
}

/** Meetings without sound and pictures: who takes part, and a way out. */
export class Meetings {
  readonly #rooms = new Map<string, Participant[]>()
  readonly #sessions: Sessions

  constructor(sessions: Sessions) {
    this.#sessions = sessions
  }

  /** Names of those who are there now. */
  people(room: string): string[] {
    const present = (this.#rooms.get(room) ?? []).filter(({ lastHeard }) => lastHeard > Date.now() - PATIENCE)
    this.#rooms.set(room, present)
    return present.map(({ name }) => name)
  }

  /** Where somebody takes part. */
  get open(): string[] {
    return [...this.#rooms.keys()].filter(room => this.people(room).length > 0)
  }

  serve(web: WebServer): void {
    web.onOpen('GET /external_api.js', () => new Blob([script], { type: 'text/javascript' }))
    web.onOpen('GET /:room', ({ params, query }) => {
      if (!this.#sessions.userOf(query.get('jwt'))) throw new Refusal(403, 'This token opens no meeting.')
      if (!/^[\w-]+$/.test(params.room ?? '')) throw notFound()
      return new Blob([page], { type: 'text/html' })
    })
    const others = (room: string, id: string) => (this.#rooms.get(room) ?? []).filter(one => one.id !== id)
    // The token is for the door: a meeting may outlast it.
    web.onOpen('POST /:room/people', ({ params, body: { id, name } }) => {
      const room = params.room!
      this.#rooms.set(room, [...others(room, id), { id, name, lastHeard: Date.now() }])
      return this.people(room).toSorted()
    })
    web.onOpen('DELETE /:room/people', ({ params, body: { id } }) => {
      this.#rooms.set(params.room!, others(params.room!, id))
    })
  }
}
