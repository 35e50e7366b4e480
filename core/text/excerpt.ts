/** For a line or two. Browsers measure a text whole before they cut it: a very long one takes them seconds. */
export const excerpt = (text: string | null | undefined) => (text ?? '').slice(0, 500)
