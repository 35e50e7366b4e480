import { type DragEvent, useState } from 'react'

/** Takes files that are dropped on an element; the page never opens them. */
export function useFileDrop(onDrop: (files: readonly File[]) => void) {
  const [isOver, setOver] = useState(false)
  const handlers = {
    onDragOver(event: DragEvent) {
      if (!event.dataTransfer.types.includes('Files')) return
      event.preventDefault()
      event.dataTransfer.dropEffect = 'copy'
      setOver(true)
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false)
    },
    onDrop(event: DragEvent) {
      setOver(false)
      if (!event.dataTransfer.types.includes('Files')) return
      event.preventDefault()
      onDrop([...event.dataTransfer.files])
    },
  }
  return { isOver, handlers }
}

/** The files that are pasted; none where they only come with a text. */
export function pastedFiles({ clipboardData }: ClipboardEvent): File[] {
  // A spreadsheet's cells come with a picture of themselves.
  const isText = clipboardData?.types.includes('text/html') && clipboardData.getData('text/plain')
  return isText ? [] : [...(clipboardData?.files ?? [])]
}
