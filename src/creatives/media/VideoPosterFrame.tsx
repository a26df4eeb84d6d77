import { useRef } from 'react'
import { useMediaFile, useHasBeenVisible } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import './thumbnails.css'

interface VideoPosterFrameProps {
  fileId: number
  /** Position of the frame in the video, in seconds. */
  time?: number
  label: string
}

const MB = 1024 ** 2
/** Latest position, in seconds, for which the service can return a still frame of a video. */
export const MAX_FRAME_POSITION_S = 900

/** A still frame of a stored video. It loads when it scrolls into view. */
export function VideoPosterFrame({ fileId, time = 0.5, label }: VideoPosterFrameProps) {
  const container = useRef<HTMLSpanElement>(null)
  const isVisible = useHasBeenVisible(container)
  const second = Math.min(MAX_FRAME_POSITION_S, Math.max(0, time)).toFixed(1)
  const address = `${path`/api/creatives/videos/assets/${fileId}/poster`}?at=${second}`
  const { src } = useMediaFile(address, {
    accept: 'image/jpeg',
    limit: MB,
    // Load the picture with a request instead of the image element, to check its size and type.
    loadsInBrowser: true,
    enabled: isVisible,
  })
  return src ? (
    <img className="qv-media-thumb" src={src} alt={label} />
  ) : (
    <span
      ref={container}
      className="qv-media-thumb"
      role="img"
      aria-label={`${label} preview unavailable`}
    >
      Video
    </span>
  )
}
