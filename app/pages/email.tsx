import { EmailPage } from '@/features/email/page/EmailPage'

export default function Email() {
  return <EmailPage />
}
