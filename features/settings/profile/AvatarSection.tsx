import { Camera, LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import type { Profile } from '@/core/services/records'
import { authService } from '@/core/session/session'
import { userDisplayName, userInitials } from '@/core/text/text'
import { UserAvatar } from '@/features/directory/UserAvatar'
import { FileButton } from '@/ui/controls/FileButton'
import { NativeRow, NativeSection } from '@/ui/native'
import { layOverUser } from './layOverUser'
import { profileErrorMessage } from './profileErrorMessage'

const MAX_BYTES = 5 * 1024 * 1024

export function AvatarSection({ user }: { user: Profile }) {
  const [isUploading, setUploading] = useState(false)

  async function upload([file]: readonly File[]) {
    if (!file) return
    if (!file.type.startsWith('image/')) {
      toast.error('Please select an image file.')
      return
    }
    if (file.size > MAX_BYTES) {
      toast.error('Image must be 5 MB or smaller.')
      return
    }
    setUploading(true)
    try {
      await layOverUser(authService.uploadUserAvatar(user.id, file))
      toast.success('Avatar updated.')
    } catch (error) {
      toast.error(profileErrorMessage(error))
    }
    setUploading(false)
  }

  return (
    <NativeSection title="Avatar">
      <NativeRow label="Profile picture" hint="JPG, PNG or GIF. Max 5 MB." controlClassName="w-auto py-1.5">
        <div className="relative">
          <UserAvatar
            name={userDisplayName(user)}
            imageUrl={user.avatarUrl}
            initials={userInitials(user) || 'U'}
            colorSeed={user.uuid}
            size="2xl"
          />
          <FileButton
            label="Change avatar"
            accept="image/*"
            multiple={false}
            disabled={isUploading}
            onChoose={upload}
            className="absolute -right-1 -bottom-1 bg-popover shadow-pop ring-1 ring-border hover:bg-secondary disabled:opacity-100"
          >
            {isUploading ? <LoaderCircle className="animate-spin" /> : <Camera />}
          </FileButton>
        </div>
      </NativeRow>
    </NativeSection>
  )
}
