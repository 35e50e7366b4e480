/** For the `ref` of a text box: whoever comes back to a begun text goes on at its end, not before its first word. */
export function caretAtEnd(box: HTMLTextAreaElement | null): void {
  box?.setSelectionRange(box.value.length, box.value.length)
}
