import { type ComponentProps, type ReactNode, useState } from 'react'
import { attachmentUrl } from '../../attachmentFiles'

interface PictureProps extends Omit<ComponentProps<'img'>, 'src' | 'onError'> {
  url: string | null | undefined
  /** Stands in its place when it cannot be loaded. */
  children: ReactNode
}

/** A picture that somebody sent, loaded once it comes into view. */
export function Picture({ url, children, ...image }: PictureProps) {
  const address = attachmentUrl(url)
  const [broken, setBroken] = useState('')
  if (address === broken) return children
  // biome-ignore lint/a11y/useAltText: it comes with the others
  return <img src={address} loading="lazy" onError={() => setBroken(address)} {...image} />
}
