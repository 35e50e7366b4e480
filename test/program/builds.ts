import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { TestProject } from 'vitest/node'
import deployment from '../../deployment.json'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/setup.mjs'

/** The program as it is built for tests, once a run and side by side with other runs. */
export interface Builds {
  /** Signed in to the made-up company. */
  canned: string
  /** Made for a service: each launch fills in its addresses. */
  service: string
}

declare module 'vitest' {
  interface ProvidedContext {
    builds: Builds
  }
}

export type ServiceName = keyof typeof deployment.api

/** Stands in the build for the address of a service that is not running yet. */
export function placeholder(service: ServiceName): string {
  const host = `${service.toLowerCase()}.placeholder.example`
  return service === 'jitsiDomain' ? host : `https://${host}`
}

/** A variable of whoever builds, which no build may contain. */
export const builderPassword = 'password-of-the-builder'

export default async function setup(project: TestProject) {
  const folder = path.join(root, `dist/test-${process.pid}`)
  const builds = { canned: path.join(folder, 'canned'), service: path.join(folder, 'service') }
  const settings = path.join(folder, 'deployment.json')
  const services = Object.keys(deployment.api) as ServiceName[]
  const api = Object.fromEntries(services.map(service => [service, placeholder(service)]))
  mkdirSync(folder, { recursive: true })
  writeFileSync(settings, JSON.stringify({ ...deployment, api }))
  const env = { MARNU_STUN_HOSTS: '', MARNU_SIGNING_PASSWORD: builderPassword }
  await Promise.all([
    build({ folder: builds.canned, env: { ...env, MARNU_MOCK_DATA: '1' } }),
    build({ folder: builds.service, env: { ...env, MARNU_MOCK_DATA: '0', MARNU_DEPLOYMENT: settings } }),
  ])
  project.provide('builds', builds)
  return () => rmSync(folder, { recursive: true, force: true })
}
