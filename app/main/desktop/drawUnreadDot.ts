/** Premultiplied, as the image's pixels are: red 229, green 59, blue 59, opaque. */
const dotColour = [59, 59, 229, 255] as const

/**
 * Draws into BGRA pixels. A ring cut out around the dot keeps it apart from the
 * picture where the system uses only the image's transparency.
 */
export function drawUnreadDot(pixels: Uint8Array, width: number, height: number): void {
  const radius = 0.2 * width
  const ring = radius + width / 16
  const centreX = width - radius
  const centreY = radius

  for (let y = 0; y < Math.min(height, Math.ceil(radius + ring)); y++) {
    for (let x = Math.max(0, Math.floor(centreX - ring)); x < width; x++) {
      const distance = Math.hypot(x + 0.5 - centreX, y + 0.5 - centreY)
      const cut = coverage(ring, distance)
      if (cut === 0) continue
      const dot = coverage(radius, distance)
      const at = (y * width + x) * 4
      dotColour.forEach((colour, channel) => {
        pixels[at + channel] = Math.round(pixels[at + channel]! * (1 - cut) + colour * dot)
      })
    }
  }
}

/** How much of a pixel a disc covers, with one pixel of soft edge. */
function coverage(radius: number, distance: number): number {
  return Math.min(1, Math.max(0, radius + 0.5 - distance))
}
