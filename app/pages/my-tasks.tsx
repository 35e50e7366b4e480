import { MyTasksPage } from '@/features/tasks/page/MyTasksPage'

export default function MyTasks() {
  return <MyTasksPage />
}
