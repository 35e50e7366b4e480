import { SettingsLayout } from '@/features/settings/SettingsLayout'
import { EmptyPage } from '@/shell/EmptyPage'

export default function SettingsPage() {
  return (
    <SettingsLayout>
      <EmptyPage />
    </SettingsLayout>
  )
}
