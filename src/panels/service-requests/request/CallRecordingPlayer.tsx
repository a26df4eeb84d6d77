import { useEffect, useState } from 'react'
import { Notice, useMediaFile } from '../../../kit/ui/index.ts'

interface RecordingProps {
  url: string
  refreshing: boolean
  onRefresh: () => void
}

const MAX_BYTES = 15 * 1024 * 1024
const LOAD_TIMEOUT_MS = 15_000

const ERROR_MESSAGES = {
  failed: 'The transcript is available, but the saved recording could not be loaded.',
  tooLarge: 'This recording could not be loaded.',
  unusable: 'This recording could not be loaded.',
  empty: 'This recording could not be loaded.',
}
const LOAD_FAILED =
  'The recording could not be loaded. Its link may have expired, or the audio may be unavailable. The transcript is still available.'
const LOAD_TIMED_OUT =
  'The recording did not load in time. The transcript is still available; refresh the recording to try again.'

/**
 * Plays the recording of a call. Recordings with a URL of this app's service are downloaded first,
 * up to a size limit. Others play directly from their URL.
 */
export function CallRecordingPlayer({ url, refreshing, onRefresh }: RecordingProps) {
  const isServiceUrl = url.startsWith('/api/service-requests/')
  const media = useMediaFile(isServiceUrl ? url : '', {
    accept: 'audio/*',
    anyType: true,
    limit: MAX_BYTES,
    messages: ERROR_MESSAGES,
    loadsInBrowser: true,
  })
  const [isReady, setReady] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  const error = failure ?? media.error
  const source = error ? undefined : isServiceUrl ? media.src : url

  useEffect(() => {
    if (!source || isReady) return undefined
    const timer = setTimeout(() => setFailure(LOAD_TIMED_OUT), LOAD_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [source, isReady])

  return (
    <div className="qv-request-recording">
      <h4>Recording</h4>
      {error ? (
        <Notice
          tone="error"
          retryLabel="Refresh recording"
          retrying={refreshing}
          onRetry={onRefresh}
        >
          {error}
        </Notice>
      ) : (
        !isReady && <p role="status">Loading recording…</p>
      )}
      {source && (
        // The transcript below replaces captions.
        // oxlint-disable-next-line jsx-a11y/media-has-caption
        <audio
          controls
          preload="metadata"
          src={source}
          hidden={!isReady}
          onLoadedMetadata={({ currentTarget }) =>
            currentTarget.duration > 0 ? setReady(true) : setFailure(LOAD_FAILED)
          }
          onError={() => setFailure(LOAD_FAILED)}
        />
      )}
    </div>
  )
}
