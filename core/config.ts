import deploymentSettings from '@/deployment.json'
import { addressVariables, type buildVariables } from './buildVariables.mjs'
import { bridge } from './desktop/bridge'

type Variables = Record<string, unknown>
type VariableName = (typeof buildVariables)[number]

/** An empty variable counts: only a missing one leaves the default. */
function pick(variables: Variables, name: VariableName, usual: string): string {
  const value = variables[`MARNU_${name}`]
  return typeof value === 'string' ? value : usual
}

export function readConfig(variables: Variables) {
  const api = { ...deploymentSettings.api }
  for (const [key, name] of Object.entries(addressVariables)) {
    const setting = key as keyof typeof addressVariables
    api[setting] = pick(variables, name, api[setting])
  }
  const { apiUrl, realtimeUrl } = deploymentSettings.elevenlabs
  return Object.freeze({
    api: Object.freeze(api),
    elevenlabs: Object.freeze({
      apiKey: pick(variables, 'ELEVENLABS_API_KEY', ''),
      apiUrl: pick(variables, 'ELEVENLABS_API_URL', apiUrl),
      realtimeUrl: pick(variables, 'ELEVENLABS_REALTIME_URL', realtimeUrl),
    }),
    mockData: variables.MARNU_MOCK_DATA === '1',
  })
}

/** Where each service lives, fixed when the pages are built. */
export const config = readConfig(import.meta.env)

/** What else one deployment decides: empty addresses lead nowhere. */
export const deployment = Object.freeze({
  /** Public STUN servers for calls without the media relay; MARNU_STUN_HOSTS replaces them, empty means none. */
  stunHosts: pick(import.meta.env, 'STUN_HOSTS', deploymentSettings.stunHosts.join())
    .split(',')
    .filter(host => host !== ''),
  /** The dots of live calls grouped by company: any CSS colour by the company's name. */
  callGroupColors: deploymentSettings.callGroupColors as Partial<Record<string, string>>,
  /** How the service calls this program among its clients. */
  desktopClientKind: deploymentSettings.desktopClientKind,
  /** The page that edits what happens to calls of a number. It gets the user's token. */
  callFlowEditorUrl: deploymentSettings.callFlowEditorUrl,
  /** The desktop program and browsers report to addresses of their own. */
  errorReportingUrl: bridge
    ? deploymentSettings.errorReportingUrl
    : deploymentSettings.browserErrorReportingUrl,
  supportEmail: deploymentSettings.supportEmail,
  websiteUrl: deploymentSettings.websiteUrl,
  websiteLabel: deploymentSettings.websiteLabel,
  termsUrl: deploymentSettings.termsUrl,
  privacyUrl: deploymentSettings.privacyUrl,
  legalNotice: deploymentSettings.legalNotice,
  /** Opens the parallel dialer. Without one it stays closed; the made-up company has its own. */
  hiddenRoutePin: deploymentSettings.hiddenRoutePin || (config.mockData ? '5550' : ''),
})
