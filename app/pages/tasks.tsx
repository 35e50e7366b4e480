import { TasksPage } from '@/features/tasks/board/TasksPage'

export default function Tasks() {
  return <TasksPage />
}
