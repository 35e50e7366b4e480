import { once } from 'node:events'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import type { ClientRequestConstructorOptions, IncomingMessage, Session } from 'electron'
import { expect, it } from 'vitest'
import { makeCertificate } from '@/test/service/certificate'
import { net } from './net'

it('reads an address over TLS with a session of Electron, as the updater asks for it', async () => {
  const server = createServer(await makeCertificate(), (_request, response) => response.end())
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo
  const options = { protocol: 'https:', hostname: '127.0.0.1', port, session: {} as Session }
  const unsigned = { ...options, rejectUnauthorized: false } as ClientRequestConstructorOptions
  const request = net.request(unsigned)
  request.end()
  const [response] = (await once(request, 'response')) as [IncomingMessage]
  expect(response.statusCode).toBe(200)
  server.close()
  server.closeAllConnections()
})
