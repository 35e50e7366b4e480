export { MeetingWindowPage as default } from '@/features/chat/meeting/MeetingWindowPage'
