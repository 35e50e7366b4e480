import { type Body, notFound, type WebServer } from './webServer.ts'

/** Each member's own settings. There are none until the first is saved. */
export function serveSettings(web: WebServer): void {
  const settings = new Map<string, Body>()

  web.on('GET /api/user_settings', ({ user }) => {
    const mine = settings.get(user.uuid)
    return mine ? [mine] : []
  })
  web.on('POST /api/user_settings', ({ user, body }) => {
    const mine = { ...body, id: user.id }
    settings.set(user.uuid, mine)
    return mine
  })
  web.on('PATCH /api/user_settings/:id', ({ user, params, body }) => {
    const mine = settings.get(user.uuid)
    if (!mine || String(mine.id) !== params.id) throw notFound()
    return Object.assign(mine, body)
  })
}
