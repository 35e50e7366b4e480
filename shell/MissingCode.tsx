import { useRevalidator, useRouteError } from 'react-router'
import { ErrorBoundary } from '@/ui/ErrorBoundary'

/** In the place of a page whose code did not come: what is around it goes on. */
export function MissingCode() {
  const error = useRouteError()
  const { revalidate } = useRevalidator()
  return (
    <ErrorBoundary name="page" onReset={() => void revalidate()}>
      <Failure error={error} />
    </ErrorBoundary>
  )
}

function Failure({ error }: { error: unknown }): never {
  throw error
}
