import { lazy, Suspense } from 'react'

const TaskRichEditor = lazy(() => import('../editor/TaskRichEditor'))

interface TaskDescriptionProps {
  /** HTML. */
  content: string
  onChange(html: string): void
}

export const TaskDescription = (props: TaskDescriptionProps) => (
  <section aria-label="Description" className="flex flex-col gap-1">
    <h3 className="font-semibold">Description</h3>
    <Suspense fallback={<div className="min-h-24 animate-pulse rounded-md bg-muted" />}>
      <TaskRichEditor {...props} />
    </Suspense>
  </section>
)
