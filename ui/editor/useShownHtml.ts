import type { Editor } from '@tiptap/react'
import { useEffect } from 'react'

/** What an editor reports; nothing for a document without text. */
export const htmlOf = (editor: Editor): string => (editor.isEmpty ? '' : editor.getHTML())

/**
 * Keeps an editor at this HTML. What it has reported itself stays as it stands; anything else takes
 * the text's place, which counts as no edit and leaves the caret where it was.
 */
export function useShownHtml(editor: Editor | null, html: string): void {
  useEffect(() => {
    // Other options bring another editor, which takes the place of this one.
    if (!editor || editor.isDestroyed || html === htmlOf(editor)) return
    const { from, to } = editor.state.selection
    editor
      .chain()
      .setMeta('addToHistory', false)
      .setContent(html, { emitUpdate: false })
      .setTextSelection({ from, to })
      .run()
  }, [editor, html])
}
