/** What a field holds beyond the text that was sent off: who typed on meanwhile has begun the next one. */
export const typedSince = (sent: string, typed: string) =>
  typed.startsWith(sent) ? typed.slice(sent.length) : typed
