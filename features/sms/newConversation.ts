/** What opens and closes the new-conversation panel, from any screen. */
export interface NewConversationEvents {
  'open-new-conversation': CustomEvent<{ prefillNumber?: string }>
  'close-new-conversation': CustomEvent<undefined>
}

export function openNewConversation(prefillNumber?: string): void {
  window.dispatchEvent(new CustomEvent('open-new-conversation', { detail: { prefillNumber } }))
}
