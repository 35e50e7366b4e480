import { ChevronLeft, ChevronRight, Download, X } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { fileNameOfAddress } from '@/core/saveFile'
import { Dialog, DialogContent, DialogTitle } from '../overlays/Dialog'

interface ImageViewerProps {
  /** Their addresses. */
  images: readonly string[]
  index: number
  onIndexChange(index: number): void
  onClose(): void
}

const buttonClass =
  'inline-flex size-9 items-center justify-center rounded-full text-white outline-none transition-colors hover:bg-white/15 focus-visible:ring-[3px] focus-visible:ring-white/50 [&_svg]:size-5'

/** One picture over the whole window; arrows go round through the others. */
export function ImageViewer({ images, index, onIndexChange, onClose }: ImageViewerProps) {
  const url = images[index]!
  const name = fileNameOfAddress(url)
  const step = (by: number) => onIndexChange((index + by + images.length) % images.length)
  const followKey = useEffectEvent(({ key }: KeyboardEvent) => {
    if (key === 'ArrowRight') step(1)
    if (key === 'ArrowLeft') step(-1)
  })
  useEffect(() => {
    window.addEventListener('keydown', followKey)
    return () => window.removeEventListener('keydown', followKey)
  }, [])

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        showCloseButton={false}
        onClick={event => event.target === event.currentTarget && onClose()}
        className="inset-0 z-100 flex h-full w-full max-w-none translate-x-0 translate-y-0 items-center justify-center rounded-none bg-black/95 p-8 shadow-none ring-0 dark:bg-black/95"
      >
        <DialogTitle className="sr-only">Image preview: {name}</DialogTitle>
        <img
          src={url}
          alt={name}
          draggable={false}
          className="max-h-full max-w-full object-contain select-none"
        />
        <div className="absolute inset-x-0 top-0 flex justify-end gap-1 bg-linear-to-b from-black/60 to-transparent p-3">
          <a
            href={url}
            download={name}
            target="_blank"
            rel="noopener noreferrer"
            aria-label="Download"
            title="Download"
            className={buttonClass}
          >
            <Download />
          </a>
          <button type="button" onClick={onClose} className={buttonClass}>
            <X />
            <span className="sr-only">Close</span>
          </button>
        </div>
        {images.length > 1 && (
          <>
            <button
              type="button"
              aria-label="Previous image"
              onClick={() => step(-1)}
              className={`${buttonClass} absolute top-1/2 left-3 -translate-y-1/2`}
            >
              <ChevronLeft />
            </button>
            <button
              type="button"
              aria-label="Next image"
              onClick={() => step(1)}
              className={`${buttonClass} absolute top-1/2 right-3 -translate-y-1/2`}
            >
              <ChevronRight />
            </button>
          </>
        )}
      </DialogContent>
    </Dialog>
  )
}
