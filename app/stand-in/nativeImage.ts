import { readFileSync } from 'node:fs'
import type { AddRepresentationOptions, NativeImage as ElectronImage, Size } from 'electron'
import { PNG } from 'pngjs'
import { Guarded, type Plays } from './guarded'

/** Pixels as Electron hands them out: blue, green, red, alpha, colours already multiplied by alpha. */
interface Pixels extends Size {
  bitmap: Buffer
}

export class NativeImage extends Guarded implements Plays<ElectronImage, 'resize'> {
  /** The same picture for each scale of the screen; sizes count in the units of scale 1. */
  private readonly scales = new Map<number, Pixels>()

  isEmpty(): boolean {
    return this.scales.size === 0
  }

  getSize(scaleFactor = 1): Size {
    const [scale, pixels] = this.nearest(scaleFactor)
    return { width: Math.round(pixels.width / scale), height: Math.round(pixels.height / scale) }
  }

  getScaleFactors(): number[] {
    return [...this.scales.keys()].sort((a, b) => a - b)
  }

  toBitmap({ scaleFactor = 1 } = {}): Buffer {
    return Buffer.from(this.nearest(scaleFactor)[1].bitmap)
  }

  toDataURL(): string {
    const { width, height, bitmap } = this.nearest(1)[1]
    const png = new PNG({ width, height })
    for (let i = 0; i < bitmap.length; i += 4) {
      const alpha = bitmap[i + 3]!
      for (const [to, from] of [2, 1, 0].entries()) {
        png.data[i + to] = alpha ? Math.min(255, Math.round((bitmap[i + from]! * 255) / alpha)) : 0
      }
      png.data[i + 3] = alpha
    }
    return `data:image/png;base64,${PNG.sync.write(png).toString('base64')}`
  }

  addRepresentation({
    scaleFactor = 1,
    width = 0,
    height = 0,
    buffer,
    dataURL,
  }: AddRepresentationOptions): void {
    const encoded = dataURL ? Buffer.from(dataURL.slice(dataURL.indexOf(',') + 1), 'base64') : buffer
    if (!encoded) return
    const pixels = decode(encoded) ?? { width, height, bitmap: Buffer.from(encoded) }
    if (pixels.width && pixels.bitmap.length === pixels.width * pixels.height * 4) {
      this.scales.set(scaleFactor, pixels)
    }
  }

  resize({ width, height }: Required<Size>): NativeImage {
    const smaller = new NativeImage()
    for (const [scale, pixels] of this.scales) {
      smaller.scales.set(scale, scaled(pixels, width * scale, height * scale))
    }
    return smaller
  }

  /** Only macOS draws it in other colours. */
  setTemplateImage(): void {}

  private nearest(scaleFactor: number): [number, Pixels] {
    const exact = this.scales.get(scaleFactor)
    if (exact) return [scaleFactor, exact]
    return [...this.scales][0] ?? [1, { width: 0, height: 0, bitmap: Buffer.alloc(0) }]
  }
}

/** The picture of an encoded image; undefined for what is none. */
function decode(encoded: Buffer): Pixels | undefined {
  try {
    const { width, height, data } = PNG.sync.read(encoded)
    const bitmap = Buffer.alloc(data.length)
    for (let i = 0; i < data.length; i += 4) {
      const alpha = data[i + 3]!
      for (const [to, from] of [2, 1, 0].entries())
        bitmap[i + to] = Math.round((data[i + from]! * alpha) / 255)
      bitmap[i + 3] = alpha
    }
    return { width, height, bitmap }
  } catch {
    return undefined
  }
}

/** Each new pixel is the mean of those it covers. */
function scaled(from: Pixels, width: number, height: number): Pixels {
  const bitmap = Buffer.alloc(width * height * 4)
  for (let y = 0; y < height; y++) {
    const top = Math.floor((y * from.height) / height)
    const bottom = Math.max(top + 1, Math.floor(((y + 1) * from.height) / height))
    for (let x = 0; x < width; x++) {
      const left = Math.floor((x * from.width) / width)
      const right = Math.max(left + 1, Math.floor(((x + 1) * from.width) / width))
      for (let channel = 0; channel < 4; channel++) {
        let sum = 0
        for (let row = top; row < bottom; row++) {
          for (let column = left; column < right; column++) {
            sum += from.bitmap[(row * from.width + column) * 4 + channel]!
          }
        }
        bitmap[(y * width + x) * 4 + channel] = Math.round(sum / ((bottom - top) * (right - left)))
      }
    }
  }
  return { width, height, bitmap }
}

export const nativeImage = {
  createEmpty: () => new NativeImage(),

  createFromDataURL(dataURL: string) {
    const image = new NativeImage()
    image.addRepresentation({ dataURL })
    return image
  },

  /** Beside `icon.png` its `icon@2x.png` is taken along; a missing file gives an empty image. */
  createFromPath(file: string) {
    const image = new NativeImage()
    for (const scaleFactor of [1, 2, 3]) {
      const name = scaleFactor === 1 ? file : file.replace(/(\.\w+)$/, `@${scaleFactor}x$1`)
      try {
        image.addRepresentation({ scaleFactor, buffer: readFileSync(name) })
      } catch {}
    }
    return image
  },
}
