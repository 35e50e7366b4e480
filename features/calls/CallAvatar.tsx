import { PhonePeerAvatar } from '@/features/contacts/ContactAvatar'
import type { ActiveCall } from '@/features/softphone/activeCall'
import type { AvatarSize } from '@/ui/Avatar'

interface CallPeerAvatarProps {
  call: Pick<ActiveCall, 'remoteNumber' | 'localNumber' | 'remoteName' | 'remoteAvatar'>
  displayName?: string | null
  size?: AvatarSize
  className?: string
}

/** Who is at the other end of a live call. */
export function CallPeerAvatar({ call, displayName, size, className }: CallPeerAvatarProps) {
  return (
    <PhonePeerAvatar
      peerNumber={call.remoteNumber}
      ownerNumber={call.localNumber}
      name={displayName || call.remoteName}
      imageUrl={call.remoteAvatar}
      size={size}
      className={className}
    />
  )
}
