import { Upload } from 'lucide-react'
import { type DragEvent, useState } from 'react'

/** Takes files that are dropped on an element; the page never opens them. */
export function useFileDrop(onDrop: (files: readonly File[]) => void) {
  const [isOver, setOver] = useState(false)
  const handlers = {
    onDragOver(event: DragEvent) {
      if (!event.dataTransfer.types.includes('Files')) return
      event.preventDefault()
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

export const DropOverlay = () => (
  <div className="pointer-events-none absolute inset-2 z-20 flex flex-col items-center justify-center gap-1 rounded-xl border-2 border-dashed border-primary bg-background/92">
    <Upload className="mb-1 size-6 text-link" />
    <p className="text-[15px] font-semibold">Drop files here</p>
    <p className="text-muted-foreground">Files will be attached to your message</p>
  </div>
)
