import { useRef } from 'react'
import { useMediaFile, useHasBeenVisible } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { VideoPosterFrame } from './VideoPosterFrame.tsx'
import './thumbnails.css'

interface ReferenceFileThumbProps {
  fileId: number
  mime: string
  name: string
}

/** Maximum size of a picture that is loaded for a thumbnail, in bytes. */
const MAX_BYTES = 8 * 1024 ** 2

/** A thumbnail of a stored picture or video. */
export function ReferenceFileThumb({ fileId, mime, name }: ReferenceFileThumbProps) {
  const label = `${name} thumbnail`
  if (mime.startsWith('video/')) return <VideoPosterFrame fileId={fileId} label={label} />
  return <PictureThumb fileId={fileId} label={label} isPicture={mime.startsWith('image/')} />
}

interface PictureThumbProps {
  fileId: number
  label: string
  isPicture: boolean
}

function PictureThumb({ fileId, label, isPicture }: PictureThumbProps) {
  const container = useRef<HTMLSpanElement>(null)
  const isVisible = useHasBeenVisible(container)
  const { src } = useMediaFile(path`/api/files/${fileId}/preview`, {
    accept: 'image/*',
    limit: MAX_BYTES,
    loadsInBrowser: true,
    enabled: isVisible && isPicture,
  })
  return src ? (
    <img className="qv-media-thumb" src={src} alt={label} />
  ) : (
    <span ref={container} className="qv-media-thumb" role="img" aria-label={`${label} unavailable`}>
      Image
    </span>
  )
}
