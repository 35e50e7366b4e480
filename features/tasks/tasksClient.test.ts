import { expect, it } from 'vitest'
import { config } from '@/core/config'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { taskAttachmentUrl, tasksClient } from './tasksClient'

const base = config.api.tasksUrl

it.each([
  ['/api/tasks/t1/attachments/a1/content', '/api/tasks/t1/attachments/a1/content'],
  ['https://elsewhere.example.com/file', '/https://elsewhere.example.com/file'],
  ['//elsewhere.example.com/file', '/elsewhere.example.com/file'],
  ['@elsewhere.example.com/file', '/@elsewhere.example.com/file'],
  ['.elsewhere.example.com/file', '/.elsewhere.example.com/file'],
  ['\t//elsewhere.example.com/file', '///elsewhere.example.com/file'],
  ['/../../other/%2e%2e/file', '/file'],
])('asks the tasks service alone for the file that a record places at %j', async (path, onService) => {
  const wire = fakeWire({ [`GET ${base}${onService}`]: new Blob(['file']) })
  replaceTransport(wire.adapter)
  expect((await tasksClient.fetchTaskAttachmentBlob(path)).size).toBe(4)
  const address = new URL(taskAttachmentUrl(path))
  expect(address.origin).toBe(new URL(base).origin)
})
