/**
 * Whether this page is the call window, the notification popup or the meeting window.
 * The main window owns what is kept across restarts: the others only read it.
 */
export const isCompanionWindow = /-window(\.html)?$/.test(globalThis.location?.pathname ?? '')
