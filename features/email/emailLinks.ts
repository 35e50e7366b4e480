declare global {
  interface WindowEventMap {
    /** Asks the program to open a mail. */
    'marnu:open-inbound-email': CustomEvent<{ accountId?: string; emailId?: string } | undefined>
  }
}

export const OPEN_INBOUND_EMAIL_EVENT = 'marnu:open-inbound-email'

export const openInboundEmail = (accountId: string, emailId: string) =>
  window.dispatchEvent(new CustomEvent(OPEN_INBOUND_EMAIL_EVENT, { detail: { accountId, emailId } }))

export function buildEmailOpenPath(accountId: string, emailId: string): string {
  return `/email?${new URLSearchParams({ accountId, emailId })}`
}

/** Where the browser comes back to from the sign-in to a mailbox. */
export const EMAIL_OAUTH_RETURN_PATH = '/settings/email-accounts/oauth-callback'

/** Where templates and signatures are kept. */
export const EMAIL_TEMPLATES_HREF = '/settings/email-templates'
