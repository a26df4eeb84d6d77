import { useState } from 'react'
import { path } from '../../../lib/urls.ts'
import { HintText } from '../lists/HintText.tsx'
import { Notice } from '../lists/Notice.tsx'
import { useMediaFile } from './useMediaFile.ts'
import './video.css'

interface VideoPreviewProps {
  fileId: number
  /** The size of the video file in bytes, or 0 if it is unknown. */
  size?: number
  /** A description of the video for screen readers. */
  label: string
}

/**
 * Maximum size of a video that is previewed in the app, in bytes. Larger videos don't fit into the
 * memory of a phone.
 */
const LIMIT = 256 * 1024 ** 2

const MESSAGES = {
  failed: 'The video could not be loaded.',
  tooLarge: 'This video is too large for the in-app preview. Use Download to view it.',
  unusable: 'A playable video was not returned.',
  empty: 'The video is empty.',
}

/** A player for a stored video. */
export function VideoPreview({ fileId, size = 0, label }: VideoPreviewProps) {
  const [attempt, setAttempt] = useState(0)
  const [failedKey, setFailedKey] = useState('')
  const [soundOnlyKey, setSoundOnlyKey] = useState('')
  const video = useMediaFile(path`/api/files/${fileId}/preview`, {
    accept: 'video/*',
    limit: LIMIT,
    messages: MESSAGES,
    enabled: size <= LIMIT,
  })
  const elementKey = `${fileId}:${attempt}`
  let error = video.src || size <= LIMIT ? video.error : MESSAGES.tooLarge
  if (failedKey === elementKey) error = UNPLAYABLE

  if (error)
    return (
      <Notice
        tone="error"
        retryLabel="Retry preview"
        onRetry={() => {
          setAttempt(attempt + 1)
          if (video.error) void video.retry()
        }}
      >
        {error}
      </Notice>
    )
  if (!video.src) return <p role="status">Loading video…</p>
  return (
    <>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- Uploaded videos have no captions. */}
      <video
        key={elementKey}
        className="qv-video"
        src={video.src}
        controls
        playsInline
        preload="metadata"
        aria-label={label}
        onError={() => setFailedKey(elementKey)}
        // If browsers don't support the video format, they play only the sound and report no error.
        // The video then has no width.
        onLoadedData={({ currentTarget: { videoWidth } }) => {
          if (!videoWidth) setSoundOnlyKey(elementKey)
        }}
      >
        Your browser does not support video playback.
      </video>
      {soundOnlyKey === elementKey && (
        <HintText role="status">
          Only the audio can be played here. Download the video to watch it.
        </HintText>
      )}
    </>
  )
}

const UNPLAYABLE = 'This video could not be played here. Try Download or retry the preview.'
