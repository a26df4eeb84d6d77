import { useEffect, useState } from 'react'
import { isNativeShell } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'
import { Notice } from '../lists/Notice.tsx'
import { fetchVideo } from './fetchVideo.ts'
import './video.css'

interface VideoPreviewProps {
  fileId: number
  /** In bytes; 0 when it isn't known. */
  size?: number
  /** What the video is, for those who can't see it. */
  label: string
}

/**
 * A stored video, to play. The phone shell signs its requests itself, which a video element can't,
 * so there the file is fetched first.
 */
export function VideoPreview(props: VideoPreviewProps) {
  const [attempt, setAttempt] = useState(0)
  const key = [props.fileId, props.size, attempt].join()
  return <Attempt key={key} {...props} onRetry={() => setAttempt(attempt + 1)} />
}

function Attempt({
  fileId,
  size = 0,
  label,
  onRetry,
}: VideoPreviewProps & { onRetry: () => void }) {
  const [source, setSource] = useState(isNativeShell() ? '' : path`/api/files/${fileId}/preview`)
  const [error, setError] = useState('')
  useEffect(() => {
    if (!isNativeShell()) return
    const controller = new AbortController()
    const { signal } = controller
    let address = ''
    fetchVideo(fileId, size, signal).then(
      (video) => {
        if (signal.aborted) return
        address = URL.createObjectURL(video)
        setSource(address)
      },
      (failure: Error) => {
        if (!signal.aborted) setError(failure.message || 'Video preview unavailable.')
      },
    )
    return () => {
      controller.abort()
      if (address) URL.revokeObjectURL(address)
    }
  }, [fileId, size])

  if (error)
    return (
      <Notice tone="error" onRetry={onRetry}>
        {error}
      </Notice>
    )
  if (!source) return <p role="status">Loading video…</p>
  return (
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- Nobody has written any.
    <video
      className="qv-video"
      src={source}
      controls
      playsInline
      preload="metadata"
      aria-label={label}
      onError={() => setError(UNPLAYABLE)}
    >
      Your browser does not support video playback.
    </video>
  )
}

const UNPLAYABLE = 'This video could not be played here. Try Download or retry the preview.'
