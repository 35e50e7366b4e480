import { useLocation } from 'react-router'
import { SettingsLayout } from '@/features/settings/SettingsLayout'
import { settingsPages } from '@/features/settings/settingsPages'
import { EmptyPage } from '@/shell/EmptyPage'
import { PageTitle } from '@/shell/PageTitle'

export default function SettingsPage() {
  const { pathname } = useLocation()
  const title = settingsPages.find(({ path }) => path === pathname)?.title
  return (
    <>
      <PageTitle base={title && `${title} · Settings`} />
      <SettingsLayout>
        <EmptyPage title={title} />
      </SettingsLayout>
    </>
  )
}
