interface InboundEmailContent {
  emailId: string
  accountId?: string
  sender?: string
  subject?: string
}

/** Notices of new mail carry these data where others have HTML; null for the others. */
export function parseInboundEmailNotificationContent(
  text: string | null | undefined,
): InboundEmailContent | null {
  try {
    const content = JSON.parse(text ?? '')
    return content?.emailId && typeof content.emailId === 'string' ? content : null
  } catch {
    return null
  }
}
