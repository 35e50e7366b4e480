const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** Plain text as it stands inside HTML. */
export const escapeHtml = (text: string): string => text.replace(/[&<>"]/g, character => entities[character]!)
