/**
 * Options that create an editor once its component is in the page. One that is created earlier is
 * destroyed again when the page takes its time to show, and whoever uses it then breaks.
 */
export const lateEditor = { immediatelyRender: false } as const
