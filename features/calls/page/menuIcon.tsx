import type { LucideIcon } from 'lucide-react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'

const drawn = new Map<string, Promise<string>>()

/** The icon as a PNG data URL, twice as fine as its size: menus of the system take no vector drawings. */
export function rasterizeMenuIcon(Icon: LucideIcon, size = 16, color = '#000000'): Promise<string> {
  const key = [Icon.displayName, size, color].join(' ')
  const known = drawn.get(key)
  if (known) return known
  const drawing = draw(markupOf(<Icon size={size} color={color} strokeWidth={2} />), 2 * size)
  drawn.set(key, drawing)
  drawing.catch(() => drawn.delete(key))
  return drawing
}

function markupOf(icon: React.ReactElement): string {
  const box = document.createElement('div')
  const root = createRoot(box)
  flushSync(() => root.render(icon))
  const markup = new XMLSerializer().serializeToString(box.firstElementChild!)
  root.unmount()
  return markup
}

async function draw(markup: string, pixels: number): Promise<string> {
  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(markup)}`
  await image.decode().catch(() => {
    throw new Error('Failed to rasterize SVG icon')
  })
  const canvas = document.createElement('canvas')
  canvas.width = pixels
  canvas.height = pixels
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Canvas 2D context unavailable')
  context.drawImage(image, 0, 0, pixels, pixels)
  return canvas.toDataURL('image/png')
}
