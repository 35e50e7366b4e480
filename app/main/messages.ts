import { ipcMain, type WebContents } from 'electron'
import {
  type HostMessages,
  type PageMessages,
  type PageRequests,
  type Payload,
  SUBSCRIPTIONS,
} from '../../bridge/messages'

const limits = new WeakMap<WebContents, object>()

/** From now on the page is heard with these messages only, whatever its bridge lets through. */
export function limitMessages(page: WebContents, messages: Partial<Record<keyof PageMessages, true>>): void {
  limits.set(page, messages)
}

function mayUse(page: WebContents, message: string): boolean {
  const limit = limits.get(page)
  return !limit || Object.hasOwn(limit, message)
}

/**
 * Payloads arrive as `unknown`: the table says what our own pages send, but the
 * page may be showing a stranger's mail, so each handler checks what it uses.
 */
export function onMessage<M extends keyof PageMessages>(
  message: M,
  handler: (payload: unknown, sender: WebContents) => void,
): void {
  ipcMain.on(message, (event, payload: unknown) => {
    if (mayUse(event.sender, message)) handler(payload, event.sender)
  })
}

/** Answers a page's request; a handler that throws rejects the page's promise. */
export function onRequest<M extends keyof PageRequests>(
  message: M,
  handler: (argument: unknown, sender: WebContents) => PageRequests[M][1] | Promise<PageRequests[M][1]>,
): void {
  ipcMain.handle(message, (event, argument: unknown) => {
    if (!mayUse(event.sender, message)) throw new Error('This page may not ask')
    return handler(argument, event.sender)
  })
}

/** Sends to one page; a page that is gone gets nothing. */
export function sendToPage<M extends keyof HostMessages>(
  page: WebContents | null | undefined,
  message: M,
  ...payload: Payload<HostMessages[M]>
): void {
  if (page && !page.isDestroyed()) page.send(message, ...payload)
}

/** Which messages each page listens to, as its bridge reports. */
const subscriptions = new WeakMap<WebContents, readonly string[]>()

export function followSubscriptions(): void {
  ipcMain.on(SUBSCRIPTIONS, (event, messages: string[]) => subscriptions.set(event.sender, messages))
}

/** Its page has died: until there is a new one, nobody hears anything. */
export function forgetSubscriptions(page: WebContents): void {
  subscriptions.delete(page)
}

/** False while the page loads, and for what no part of it cares about now. */
export function hears(page: WebContents | null | undefined, message: keyof HostMessages): boolean {
  return Boolean(page && subscriptions.get(page)?.includes(message))
}
