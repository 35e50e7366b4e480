import { Outlet } from 'react-router'
import { ErrorReportInit } from './ErrorReportInit'
import { PageTitle } from './PageTitle'

/** Around every page of a companion window. */
export function Component() {
  return (
    <>
      <ErrorReportInit />
      <PageTitle />
      <Outlet />
    </>
  )
}
