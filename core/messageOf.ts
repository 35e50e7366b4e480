/** The reason alone, also for the log: a whole failed request shows its token. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}
