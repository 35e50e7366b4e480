/** Events of the notifier. */
export const CALENDAR_EVENTS_CHANGED = 'calendar.events.changed'
export const CALENDAR_CALENDARS_CHANGED = 'calendar.calendars.changed'
export const CALENDAR_SYNC_READY = 'calendar.sync.ready'

/** Event of the window: connecting a calendar account has finished. */
export const CALENDAR_OAUTH_CONNECTED = 'marnu:calendar-oauth-connected'
