/** Every setting of a deployment. A new one is added here and in deployment.json. */
const names = `
  api.backendUrl api.contactsUrl api.historyUrl api.historyWsUrl api.fsStorageUrl api.chatWsUrl api.chatApiUrl
  api.notifierWsUrl api.cdrHandlerUrl api.callStateUrl api.transcriptUrl api.notificationsUrl api.tasksUrl
  api.freeswitchUrl api.provisioningUrl api.voiceAgentsUrl api.reportsUrl api.emailUrl
  api.emailOAuthRedirectOrigin api.calendarUrl api.notesUrl api.jitsiDomain
  elevenlabs.apiUrl elevenlabs.realtimeUrl
  stunHosts callFlowEditorUrl mediaProbeAddress callGroupColors desktopClientKind updatesUrl
  errorReportingUrl browserErrorReportingUrl supportEmail websiteUrl websiteLabel termsUrl privacyUrl legalNotice
  hiddenRoutePin
`.match(/\S+/g)

/** A sentence for each mistake in the settings of a deployment. */
export function mistakesIn({ api, elevenlabs, ...others }) {
  const given = { ...withPlace('api', api), ...withPlace('elevenlabs', elevenlabs), ...others }
  return [
    ...names.filter(name => !(name in given)).map(name => `"${name}" is missing.`),
    ...Object.keys(given)
      .filter(name => !names.includes(name))
      .map(name => `"${name}" is no setting of this program.`),
    ...names.filter(name => name in given).flatMap(name => mistakeIn(name, given[name]) ?? []),
  ]
}

const withPlace = (place, settings) =>
  Object.fromEntries(Object.entries(settings ?? {}).map(([name, value]) => [`${place}.${name}`, value]))

function mistakeIn(name, value) {
  if (name === 'stunHosts') return Array.isArray(value) ? null : '"stunHosts" must be a list.'
  if (name === 'callGroupColors') return Object(value) === value ? null : `"${name}" must be an object.`
  if (typeof value !== 'string') return `"${name}" must be a text.`
  // An empty address switches off what needs it.
  if (value === '' || !/(Url|Origin)$/.test(name)) return null
  // One that begins with "//" has the protocol of the page.
  if (!URL.canParse(value, 'https://page') || !/^((https?|wss?):)?\/\//.test(value)) {
    return `"${name}" must be an address such as "https://service.example".`
  }
  return name.startsWith('api.') && value.endsWith('/') ? `"${name}" must not end with "/".` : null
}
