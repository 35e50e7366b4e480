import { Eye } from 'lucide-react'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { buildComposePreviewHtml } from '../templateText'
import type { MailForm } from './useMailForm'

interface EmailPreviewDialogProps {
  open: boolean
  onOpenChange(open: boolean): void
  subject: string
  html: string
}

/** A mail as its recipients will see it. */
export function EmailPreviewDialog({ open, onOpenChange, subject, html }: EmailPreviewDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-h-[min(820px,calc(100dvh-32px))] max-w-2xl">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <Eye aria-hidden className="size-4 text-muted-foreground" />
            Preview
          </DialogTitle>
          <DialogDescription className="wrap-anywhere">{subject.trim() || '(No subject)'}</DialogDescription>
        </DialogHeader>
        {/* Templates are other people's HTML: the frame may do nothing at all. */}
        <iframe
          title="Email preview"
          sandbox=""
          srcDoc={html}
          className="mx-auto h-[520px] w-full max-w-[600px] rounded-lg border border-border bg-white"
        />
      </DialogContent>
    </Dialog>
  )
}

interface MailPreviewProps {
  form: MailForm
  open: boolean
  onOpenChange(open: boolean): void
}

/** The preview of what stands in a form. */
export function MailPreview({ form, open, onOpenChange }: MailPreviewProps) {
  const { template, signature, fields, subject } = form
  const mail = {
    bodyHtml: template?.bodyHtml,
    bodyText: fields.bodyText,
    signatureHtml: signature?.bodyHtml,
    values: fields.values,
  }
  const html = open ? buildComposePreviewHtml(mail) : ''
  return <EmailPreviewDialog open={open} onOpenChange={onOpenChange} subject={subject} html={html} />
}
