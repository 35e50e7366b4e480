import { useAuthStore } from '@/core/session/session'
import { NativePageBody, NativePageHeader } from '@/ui/native'
import { AvatarSection } from './AvatarSection'
import { NameForm } from './NameForm'
import { PasswordForm } from './PasswordForm'

/** The signed-in user's picture, name and password. */
export default function ProfileSettingsPage() {
  const user = useAuthStore(s => s.user)
  return (
    <>
      <NativePageHeader title="Profile" description="Manage your personal profile information" />
      {user && (
        // What was typed for one user is never another's.
        <NativePageBody key={user.id}>
          <AvatarSection user={user} />
          <NameForm user={user} />
          <PasswordForm userId={user.id} />
        </NativePageBody>
      )}
    </>
  )
}
