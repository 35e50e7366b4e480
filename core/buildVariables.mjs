// Plain JavaScript: the scripts read it before the packages, and a Node that knows TypeScript, are installed.

/** Addresses that one build may replace, by the name of its variable after `MARNU_`. */
export const addressVariables = /** @type {const} */ ({
  backendUrl: 'BACKEND_URL',
  chatWsUrl: 'CHAT_WS_URL',
  chatApiUrl: 'CHAT_API_URL',
  notifierWsUrl: 'NOTIFIER_WS_URL',
  tasksUrl: 'TASKS_URL',
  freeswitchUrl: 'FREESWITCH_URL',
  reportsUrl: 'REPORTS_URL',
  emailUrl: 'EMAIL_URL',
  emailOAuthRedirectOrigin: 'EMAIL_OAUTH_REDIRECT_ORIGIN',
  calendarUrl: 'CALENDAR_URL',
  notesUrl: 'NOTES_URL',
})

const otherVariables = /** @type {const} */ ([
  'ELEVENLABS_API_KEY',
  'ELEVENLABS_API_URL',
  'ELEVENLABS_REALTIME_URL',
  'STUN_HOSTS',
  'MOCK_DATA',
  // Of `npm start` alone, which opens the program signed in.
  'SIGN_IN',
])

/** Everything that a build takes from the environment. Whoever builds may have passwords beside it. */
export const buildVariables = [...Object.values(addressVariables), ...otherVariables]
