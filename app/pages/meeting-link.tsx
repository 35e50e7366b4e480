import { Navigate, useParams } from 'react-router'
import { chatRoomHref } from '@/features/chat/useOpenChatRoom'

/** A copied meeting link leads to the room in which its meetings are announced. */
export default function MeetingLink() {
  const { roomId = '' } = useParams()
  return <Navigate to={chatRoomHref(roomId)} replace />
}
