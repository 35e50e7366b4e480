import { MOCK_PINS } from '../../canned/data/chat.ts'
import { MOCK_USER } from '../../canned/data/team.ts'
import type { Member } from './directory.ts'
import { moveTo, pagedIfLinked, renumber } from './lists.ts'
import { notFound, type WebServer } from './webServer.ts'

interface Pin {
  id: number
  user: string
  type: string
  reference: string
  position: number
  folder: number | null
}

interface Folder {
  id: number
  user: string
  name: string
  position: number
}

/** Each member's own toolbar: pins and folders of pins. */
export function servePins(web: WebServer): void {
  let pins: Pin[] = MOCK_PINS.map(pin => ({
    ...pin,
    position: pin.position + 1,
    user: MOCK_USER.uuid,
    folder: null,
  }))
  let folders: Folder[] = []
  let lastId = 1000

  const mine = <T extends { user: string; position: number }>(records: T[], user: Member) =>
    records.filter(record => record.user === user.uuid).sort((a, b) => a.position - b.position)
  const find = <T extends { id: number; user: string }>(records: T[], user: Member, id: unknown): T => {
    const record = records.find(record => record.user === user.uuid && String(record.id) === String(id))
    if (!record) throw notFound()
    return record
  }
  const pinRecord = ({ id, type, reference, position }: Pin) => ({ id, type, reference, position })
  const folderRecord =
    (user: Member) =>
    ({ id, name, position }: Folder) => ({
      id,
      name,
      position,
      pins: mine(pins, user)
        .filter(pin => pin.folder === id)
        .map(pinRecord),
    })

  web.on('GET /api/user_pins/unpinned', exchange => {
    const free = mine(pins, exchange.user).filter(pin => pin.folder === null)
    return pagedIfLinked(exchange, free.map(pinRecord))
  })
  web.on('POST /api/user_pins', ({ user, body: { type, reference } }) => {
    const position = mine(pins, user).length + 1
    const pin = { id: ++lastId, user: user.uuid, type, reference, position, folder: null }
    pins.push(pin)
    return pinRecord(pin)
  })
  web.on('DELETE /api/user_pins/:id', ({ user, params }) => {
    const pin = find(pins, user, params.id)
    pins = pins.filter(other => other !== pin)
    renumber(mine(pins, user))
  })
  web.on('PATCH /api/user_pins/:id/position', ({ user, params, body }) => {
    const pin = find(pins, user, params.id)
    moveTo(mine(pins, user), pin, body.position)
    return pinRecord(pin)
  })

  web.on('GET /api/pin_folders', exchange => {
    const { user } = exchange
    return pagedIfLinked(exchange, mine(folders, user).map(folderRecord(user)))
  })
  web.on('POST /api/pin_folders', ({ user, body: { name } }) => {
    const folder = { id: ++lastId, user: user.uuid, name, position: mine(folders, user).length + 1 }
    folders.push(folder)
    return folderRecord(user)(folder)
  })
  web.on('PATCH /api/pin_folders/:id', ({ user, params, body: { name } }) =>
    folderRecord(user)(Object.assign(find(folders, user, params.id), { name })),
  )
  web.on('DELETE /api/pin_folders/:id', ({ user, params }) => {
    const folder = find(folders, user, params.id)
    folders = folders.filter(other => other !== folder)
    for (const pin of pins) if (pin.folder === folder.id) pin.folder = null
    renumber(mine(folders, user))
  })
  web.on('PATCH /api/pin_folders/:id/position', ({ user, params, body }) => {
    const folder = find(folders, user, params.id)
    moveTo(mine(folders, user), folder, body.position)
    return folderRecord(user)(folder)
  })
  web.on('POST /api/pin_folders/:id/pins', ({ user, params, body }) => {
    const folder = find(folders, user, params.id)
    for (const id of body.pins) find(pins, user, id).folder = folder.id
    return folderRecord(user)(folder)
  })
  web.on('DELETE /api/pin_folders/:id/pins/:pin', ({ user, params }) => {
    find(pins, user, params.pin).folder = null
  })
}
