import { Upload } from 'lucide-react'

export const DropOverlay = () => (
  <div className="pointer-events-none absolute inset-2 z-20 flex flex-col items-center justify-center gap-1 rounded-xl border-2 border-dashed border-primary bg-background/92">
    <Upload className="mb-1 size-6 text-link" />
    <p className="text-[15px] font-semibold">Drop files here</p>
    <p className="text-muted-foreground">Files will be attached to your message</p>
  </div>
)
