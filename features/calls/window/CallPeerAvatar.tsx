import { PhonePeerAvatar } from '@/features/contacts/ContactAvatar'
import type { ActiveCall } from '@/features/softphone/activeCall'
import type { AvatarSize } from '@/ui/Avatar'

interface CallPeerAvatarProps {
  call: Pick<ActiveCall, 'remoteNumber' | 'localNumber' | 'remoteName' | 'remoteAvatar' | 'remoteColorSeed'>
  size?: AvatarSize
  className?: string
}

/** Who is at the other end of a live call. One who hides has no initials. */
export function CallPeerAvatar({ call, size, className }: CallPeerAvatarProps) {
  return (
    <PhonePeerAvatar
      peerNumber={call.remoteNumber}
      ownerNumber={call.localNumber}
      name={call.remoteName}
      imageUrl={call.remoteAvatar}
      colorSeed={call.remoteColorSeed}
      size={size}
      className={className}
    />
  )
}
