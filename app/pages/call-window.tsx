import { CallWindowPage } from '@/features/calls/CallWindowPage'

export default function CallWindow() {
  return <CallWindowPage />
}
