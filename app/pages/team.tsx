import { TeamPage } from '@/features/team/board/TeamPage'

export default function Team() {
  return <TeamPage />
}
