/**
 * Whether somebody writes in a field. What opens late, or by itself, leaves the focus there: the rest of the
 * words would go elsewhere, and Enter with them.
 */
export const isTyping = (at: EventTarget | null = document.activeElement) =>
  at instanceof Element && at.matches(':read-write')
