import { type NativeImage, nativeImage } from 'electron'
import { drawUnreadDot } from './drawUnreadDot'

/** The image with a red dot in its corner, drawn for each scale so that it stays sharp. */
export function withUnreadDot(image: NativeImage): NativeImage {
  const result = nativeImage.createEmpty()
  const size = image.getSize()
  for (const scaleFactor of image.getScaleFactors()) {
    const width = Math.round(size.width * scaleFactor)
    const height = Math.round(size.height * scaleFactor)
    const buffer = image.toBitmap({ scaleFactor })
    if (buffer.length === 0 || buffer.length !== width * height * 4) continue
    drawUnreadDot(buffer, width, height)
    result.addRepresentation({ scaleFactor, width, height, buffer })
  }
  return result.isEmpty() ? image : result
}
