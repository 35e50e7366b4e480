import { CallWindowPage } from '@/features/calls/window/CallWindowPage'

export default function CallWindow() {
  return <CallWindowPage />
}
