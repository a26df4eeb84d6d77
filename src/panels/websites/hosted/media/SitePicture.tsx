import { useState } from 'react'
import { UiIcon } from '../../../../kit/icons/index.ts'
import type { SiteImage } from './media.ts'

interface SitePictureProps {
  image: SiteImage
  /** Empty if the image must not be displayed. */
  address: string
}

/** An image of the site, or an icon if it isn't available. */
export function SitePicture({ image, address }: SitePictureProps) {
  const [failed, setFailed] = useState('')
  if (!address || !image.file_available || failed === address) return <UiIcon name="image" />
  return (
    <img
      className="qv-site-picture"
      src={address}
      alt={image.alt_text}
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setFailed(address)}
    />
  )
}
