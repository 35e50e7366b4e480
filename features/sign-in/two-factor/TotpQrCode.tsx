import { LoaderCircle } from 'lucide-react'
import { useEffect, useState } from 'react'

/** The key of an authenticator app as a picture. The key's text stands beside it for when there is none. */
export function TotpQrCode({ uri }: { uri: string }) {
  const [picture, setPicture] = useState<{ uri: string; src: string } | null>(null)
  useEffect(() => {
    let isWanted = true
    draw(uri).then(
      src => isWanted && setPicture({ uri, src }),
      () => {},
    )
    return () => {
      isWanted = false
    }
  }, [uri])
  return (
    <div className="flex size-48 items-center justify-center rounded-lg bg-white">
      {picture?.uri === uri ? (
        <img src={picture.src} alt="QR code for your authenticator app" className="size-44" />
      ) : (
        <LoaderCircle aria-hidden className="size-5 animate-spin text-neutral-500" />
      )}
    </div>
  )
}

async function draw(uri: string): Promise<string> {
  const { toDataURL } = await import('qrcode')
  return toDataURL(uri, { width: 176, margin: 1, errorCorrectionLevel: 'M' })
}
