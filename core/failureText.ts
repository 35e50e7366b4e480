/** What a failure says of itself, else the given text. */
export function failureText(failure: unknown, otherwise: string): string {
  return (failure instanceof Error && failure.message) || otherwise
}
