import { Film, Music } from 'lucide-react'
import { useRef, useState } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { AuthImage, useMedia, useSeen } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'

interface ReferenceTileProps {
  fileId: number
  kind: MediaKind
  name: string
  onPreview: () => void
}

/** A small picture of a reference, which opens its preview. */
export const ReferenceTile = ({ fileId, kind, name, onPreview }: ReferenceTileProps) => (
  <button
    type="button"
    className="qv-reference-tile qv-shape-container"
    aria-label={`Preview ${name}`}
    onClick={onPreview}
  >
    {kind === 'image' && (
      <AuthImage
        fileId={fileId}
        src={path`/api/files/${fileId}/preview`}
        alt={name}
        loading="lazy"
      />
    )}
    {kind === 'video' && <VideoStill key={fileId} fileId={fileId} name={name} />}
    {kind === 'audio' && (
      <span>
        <Music aria-hidden="true" />
        Audio
      </span>
    )}
  </button>
)

const STILL_LIMIT = 2 * 1024 ** 2

function VideoStill({ fileId, name }: Pick<ReferenceTileProps, 'fileId' | 'name'>) {
  const [isBroken, setBroken] = useState(false)
  const placeholder = useRef<HTMLSpanElement>(null)
  const seen = useSeen(placeholder)
  const still = useMedia(path`/api/creatives/references/${fileId}/thumbnail`, {
    accept: 'image/jpeg',
    limit: STILL_LIMIT,
    when: seen,
  })
  const hasFailed = isBroken || still.error !== null
  if (!still.src || hasFailed || !seen)
    return (
      <span ref={placeholder}>
        <Film aria-hidden="true" />
        {hasFailed ? 'Preview unavailable' : 'Video'}
      </span>
    )
  return (
    <>
      <img src={still.src} alt={`Video still: ${name}`} onError={() => setBroken(true)} />
      <UiIcon name="play" />
    </>
  )
}
