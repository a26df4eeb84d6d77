import { Film, Image, Music } from 'lucide-react'
import { useRef, useState } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { AuthImage, useMediaFile, useHasBeenVisible } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'

interface ReferenceTileProps extends StillProps {
  kind: MediaKind
  onPreview: () => void
}

interface StillProps {
  fileId: number
  name: string
}

/** A thumbnail of a reference file. Clicking it opens the preview. */
export const ReferenceTile = ({ kind, onPreview, ...file }: ReferenceTileProps) => (
  <button
    type="button"
    className="qv-reference-tile qv-shape-container"
    aria-label={`Preview ${file.name}`}
    onClick={onPreview}
  >
    {kind === 'image' && <ImageThumbnail {...file} />}
    {kind === 'video' && <VideoThumbnail {...file} />}
    {kind === 'audio' && (
      <span>
        <Music aria-hidden="true" />
        Audio
      </span>
    )}
  </button>
)

const UNAVAILABLE = 'Preview unavailable'

function ImageThumbnail({ fileId, name }: StillProps) {
  const [isBroken, setBroken] = useState(false)
  if (isBroken)
    return (
      <span>
        <Image aria-hidden="true" />
        {UNAVAILABLE}
      </span>
    )
  return (
    <AuthImage
      fileId={fileId}
      src={path`/api/files/${fileId}/preview`}
      alt={name}
      loading="lazy"
      onError={() => setBroken(true)}
    />
  )
}

/**
 * Maximum size of a picture that is loaded for a thumbnail, in bytes. It is low because phones may
 * use mobile data.
 */
const STILL_LIMIT = 2 * 1024 ** 2

function VideoThumbnail({ fileId, name }: StillProps) {
  const [isBroken, setBroken] = useState(false)
  const placeholder = useRef<HTMLSpanElement>(null)
  const isVisible = useHasBeenVisible(placeholder)
  const still = useMediaFile(path`/api/creatives/references/${fileId}/thumbnail`, {
    accept: 'image/jpeg',
    limit: STILL_LIMIT,
    enabled: isVisible,
  })
  const hasFailed = isBroken || still.error !== null
  if (!still.src || hasFailed || !isVisible)
    return (
      <span ref={placeholder}>
        <Film aria-hidden="true" />
        {hasFailed ? UNAVAILABLE : 'Video'}
      </span>
    )
  return (
    <>
      <img src={still.src} alt={`Video still: ${name}`} onError={() => setBroken(true)} />
      <UiIcon name="play" />
    </>
  )
}
