import { useState } from 'react'
import { UiIcon } from '../../../../kit/icons/index.ts'
import type { SiteImage } from './media.ts'

interface SitePictureProps {
  image: SiteImage
  /** Empty if the image must not be displayed. */
  url: string
}

/** An image of the site, or an icon if it isn't available. */
export function SiteImageThumbnail({ image, url }: SitePictureProps) {
  const [failedUrl, setFailedUrl] = useState('')
  if (!url || !image.file_available || failedUrl === url) return <UiIcon name="image" />
  return (
    <img
      className="qv-site-picture"
      src={url}
      alt={image.alt_text}
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setFailedUrl(url)}
    />
  )
}
