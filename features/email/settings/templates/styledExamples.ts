import type { EmailSignatureChanges, EmailTemplateChanges, TemplateParameter } from '../../emailRecords'

// Mail programs keep inline styles and tables, and little else.

const parameter = (key: string, label: string, defaultValue = '', required = false): TemplateParameter => ({
  key,
  label,
  required,
  defaultValue,
})

const fullTable =
  '<table role="presentation" width="100%" cellpadding="0" cellspacing="0" style="width:100%;border-collapse:collapse;font-family:Arial,Helvetica,sans-serif;">'

export const STYLED_TEMPLATE_EXAMPLE: EmailTemplateChanges = {
  name: 'Welcome (styled example)',
  subject: 'Hello {{client_name}} — a note from {{company_name}}',
  parameters: [
    parameter('client_name', 'Client name', '', true),
    parameter('note', 'Note', 'We will follow up shortly.'),
    parameter('cta_label', 'Button label', 'Open portal'),
    parameter('cta_url', 'Button URL', 'https://example.com/portal'),
    parameter('company_name', 'Company name', 'Marnu'),
  ],
  bodyHtml: `${fullTable}
  <tr>
    <td style="background:#111827;padding:28px 32px;">
      <div style="font-size:12px;letter-spacing:2px;text-transform:uppercase;color:#9ca3af;">{{company_name}}</div>
      <h1 style="margin:8px 0 0;font-size:24px;color:#ffffff;">Hello {{client_name}}</h1>
    </td>
  </tr>
  <tr>
    <td style="background:#ffffff;padding:28px 32px;font-size:16px;line-height:1.6;color:#111827;">
      <p style="margin:0 0 24px;">{{note}}</p>
      <table role="presentation" cellpadding="0" cellspacing="0">
        <tr>
          <td style="background:#2563eb;border-radius:8px;">
            <a href="{{cta_url}}" style="display:inline-block;padding:12px 24px;font-size:14px;font-weight:bold;color:#ffffff;text-decoration:none;">{{cta_label}}</a>
          </td>
        </tr>
      </table>
      <p style="margin:24px 0 0;font-size:13px;color:#6b7280;">This email is 600px wide and uses inline styles so Gmail and Outlook keep the layout.</p>
    </td>
  </tr>
</table>`,
}

const link = (href: string, text: string, color: string) =>
  `<a href="${href}" style="font-size:12px;color:${color};text-decoration:none;">${text}</a>`

export const STYLED_SIGNATURE_EXAMPLE: EmailSignatureChanges = {
  name: 'Professional (styled example)',
  bodyHtml: `<table role="presentation" cellpadding="0" cellspacing="0" border="0" style="border-collapse:collapse;font-family:Arial,Helvetica,sans-serif;">
  <tr>
    <td style="padding-right:16px;vertical-align:top;">
      <div style="width:56px;height:56px;border-radius:12px;background:#111827;color:#ffffff;font-size:18px;font-weight:bold;line-height:56px;text-align:center;">AM</div>
    </td>
    <td style="border-left:3px solid #2563eb;padding-left:16px;">
      <div style="font-size:16px;font-weight:bold;color:#111827;">Alex Morgan</div>
      <div style="font-size:13px;color:#4b5563;">Account Manager</div>
      <div style="margin-top:4px;font-size:12px;letter-spacing:1px;text-transform:uppercase;color:#2563eb;">Example Company</div>
      <div style="margin-top:8px;">
        ${link('tel:+12025550142', '+1 (202) 555-0142', '#111827')} &nbsp;
        ${link('mailto:alex.morgan@example.com', 'alex.morgan@example.com', '#2563eb')} &nbsp;
        ${link('https://example.com', 'example.com', '#6b7280')}
      </div>
    </td>
  </tr>
</table>`,
}
