/** Writes in place of what is selected, as if typed: the caret ends up behind it and undo takes it back. */
export function typeInto(
  box: HTMLTextAreaElement | HTMLInputElement,
  text: string,
  start = box.selectionStart ?? box.value.length,
  end = box.selectionEnd ?? box.value.length,
): void {
  box.focus()
  box.setSelectionRange(start, end)
  // Out of fashion, but the only way into the undo history of a text box.
  document.execCommand('insertText', false, text)
}
