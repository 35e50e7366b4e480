import { useLocation } from 'react-router'
import { ChatsView } from '@/features/chat/page/ChatsView'
import type { ChatCategory } from '@/features/chat/page/chatCategory'

const categories: Record<string, ChatCategory> = {
  '/chats/direct': 'direct',
  '/chats/channels': 'channels',
  '/chats/departments': 'departments',
}

export default function Chats() {
  const { pathname } = useLocation()
  // Each route is a screen of its own, which opens its own last room.
  return <ChatsView key={pathname} category={categories[pathname]} />
}
