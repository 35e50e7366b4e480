import { type AttachmentRef, emailApiErrorMessage, outboxApi } from './emailClient'
import type { InboxEmail, OutboxEmail } from './emailRecords'
import { trackKnownEmailId } from './knownEmails'
import { parseEmailAddresses } from './recipients'

interface ReplyOptions {
  templateId?: string
  templateParameters?: Record<string, string>
  signatureId?: string
}

interface SendEmailInput extends ReplyOptions {
  accountId: string
  /** As typed, like those below. */
  to: string
  cc?: string
  bcc?: string
  subject: string
  bodyText: string
  attachments?: readonly AttachmentRef[]
}

/** Fails with what is missing, or with the service's refusal: see `formatSendError`. */
export async function sendNewEmail(input: SendEmailInput): Promise<void> {
  const { accountId, cc = '', bcc = '', templateId, templateParameters, signatureId } = input
  const to = parseEmailAddresses(input.to)
  const subject = input.subject.trim()
  if (to.length === 0) throw new Error('Add at least one recipient')
  if (!templateId) {
    if (!subject) throw new Error('Subject is required')
    requireText(input.bodyText, signatureId)
  }
  const sent = await outboxApi.compose({
    accountId,
    to,
    cc: parseEmailAddresses(cc),
    bcc: parseEmailAddresses(bcc),
    subject,
    ...bodyOf(input.bodyText, input.attachments),
    ...{ templateId, templateParameters, signatureId },
  })
  remember(sent)
}

/** The service knows from the answered mail whom the reply goes to. Answers the new mail's id. */
export async function sendReplyEmail(
  message: Pick<InboxEmail, 'accountId' | 'id' | 'subject'>,
  bodyText: string,
  attachments?: readonly AttachmentRef[],
  options: ReplyOptions = {},
): Promise<string> {
  requireText(bodyText, options.templateId || options.signatureId)
  const subject = message.subject ?? ''
  const sent = await outboxApi.reply(message.accountId, message.id, {
    subject: (subject.startsWith('Re:') ? subject : `Re: ${subject}`).trim(),
    ...bodyOf(bodyText, attachments),
    ...options,
  })
  remember(sent)
  return sent.id
}

function requireText(bodyText: string, otherText: string | undefined): void {
  if (!bodyText.trim() && !otherText) throw new Error('Message body is required')
}

const bodyOf = (bodyText: string, attachments: readonly AttachmentRef[] = []) => ({
  bodyText: bodyText.trim() || undefined,
  attachments: attachments.length > 0 ? attachments : undefined,
})

/** The mailbox gets a copy of its own, which is no news. */
function remember(sent: OutboxEmail | null): void {
  if (sent?.id) trackKnownEmailId(sent.accountId, sent.id)
}

/** The text to show for a mail that did not go out. */
export function formatSendError(error: unknown, fallback: string): string {
  return emailApiErrorMessage(error, fallback)
}
