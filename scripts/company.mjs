import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { servePages } from './servePages.mjs'

/**
 * The made-up company for ordinary browsers: pages and service on one port of this machine, told
 * apart by the name of the host. `nameOf` says what browsers call that port.
 */
export async function openCompany({ pages, port, nameOf = port => `marnu.localhost:${port}` }) {
  const { startService } = await import('../test/service/service.ts')
  let service
  const { server } = await servePages(pages, port, name => service?.webAt(name))
  const { port: served } = server.address()
  const host = nameOf(served)
  service = await startService({ host, sipDomain: null })
  return {
    service,
    port: served,
    address: `http://${host}`,
    async close() {
      server.close()
      await service.stop()
    },
  }
}

/** The environment that builds the program for this service. Its settings lie beside what is built. */
export function buildEnv(service, folder) {
  const file = `${folder}.json`
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, JSON.stringify(service.deployment, null, 2))
  return { MARNU_MOCK_DATA: '0', MARNU_STUN_HOSTS: '', MARNU_DEPLOYMENT: file }
}
