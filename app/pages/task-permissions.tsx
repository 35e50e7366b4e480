import { TaskPermissionsPage } from '@/features/tasks/page/TaskPermissionsPage'

export default function TaskPermissions() {
  return <TaskPermissionsPage />
}
