import { app } from 'electron'
import deployment from '../../deployment.json'

/** Keeps the program running after an unexpected error, and reports it where an address is set. */
export function startErrorReporting(): void {
  const reporter = deployment.errorReportingUrl ? loadReporter(deployment.errorReportingUrl) : null

  const report = (error: unknown) => {
    // A log line about a log that cannot be written would end here again.
    if ((error as NodeJS.ErrnoException)?.syscall !== 'write') {
      console.error('Unexpected error:', error instanceof Error ? error.stack : String(error))
    }
    reporter?.then(
      ({ captureException }) => captureException(error),
      () => {},
    )
  }
  process.on('uncaughtException', report)
  process.on('unhandledRejection', report)
}

async function loadReporter(dsn: string) {
  const { init, setTag, captureException } = await import('@sentry/node')
  // The usual integrations send console lines along and end the host at an uncaught error.
  init({ dsn, environment: app.isPackaged ? 'production' : 'development', defaultIntegrations: false })
  setTag('app.version', app.getVersion())
  return { captureException }
}
