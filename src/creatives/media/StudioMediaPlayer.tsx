import { useEffect, useEffectEvent, useState } from 'react'
import { Button, Notice, useMediaFile } from '../../kit/ui/index.ts'
import { isNativeApp } from '../../lib/session.ts'
import { path } from '../../lib/urls.ts'
import {
  restrictPlaybackToClip,
  pauseOtherMediaOnPlay,
  playFromStart,
  pauseAndSeek,
  type ClipRange,
} from './playback.ts'
import './studio-media.css'

/** The types of media files that the Creatives panel can display or play. */
export type MediaKind = 'image' | 'video' | 'audio'

interface StudioMediaPlayerProps {
  fileId: number
  kind: MediaKind
  /** Description of the media file for screen readers. */
  label: string
  /**
   * Playback position in seconds. The player seeks to it and pauses, both when it loads and
   * whenever the value changes.
   */
  seekTo?: number | undefined
  /** The part of the file to play. By default, the whole file is played. */
  clipRange?: ClipRange | undefined
  /** Starts playback from the beginning as soon as this is true. */
  shouldPlay?: boolean | undefined
  /** Called with the video element, and with null when it is unmounted. */
  onPlayer?: ((video: HTMLVideoElement | null) => void) | undefined
}

/** Displays a stored picture, or plays a stored video or recording. */
export const StudioMediaPlayer = (props: StudioMediaPlayerProps) => (
  <MediaPlayerContent key={`${props.kind} ${props.fileId}`} {...props} />
)

const MB = 1024 ** 2
/**
 * Maximum size of each type of media file, in bytes. The files have to fit into the memory of a
 * phone.
 */
const LIMITS: Record<MediaKind, number> = { image: 8 * MB, video: 256 * MB, audio: 16 * MB }

const LOAD_FAILED = 'This file could not be loaded. Try opening it from Files.'
const NO_MEDIA = 'No usable media was returned. Open the file from Files.'
const MESSAGES = {
  failed: LOAD_FAILED,
  tooLarge: 'This file is too large for in-app playback. Open it from Files.',
  unusable: NO_MEDIA,
}

function MediaPlayerContent({ fileId, kind, label, ...playback }: StudioMediaPlayerProps) {
  // The phone app has to load the whole file before it can play. That uses mobile data, so wait
  // until the user asks for it.
  const [isRequested, setRequested] = useState(kind === 'image' || !isNativeApp())
  const [isBroken, setBroken] = useState(false)
  const { src, error, retry } = useMediaFile(path`/api/files/${fileId}/preview`, {
    accept: `${kind}/*`,
    limit: LIMITS[kind],
    messages: MESSAGES,
    enabled: isRequested,
  })
  const player = useMediaPlayback({ src, ...playback })

  if (isBroken || error)
    return (
      <Notice
        tone="error"
        onRetry={() => {
          setBroken(false)
          if (error) void retry()
        }}
      >
        {error ?? LOAD_FAILED}
      </Notice>
    )
  if (!src)
    return (
      <div className="qv-studio-media-rest qv-shape-container" role="status">
        {isRequested ? 'Loading media…' : 'Load this video to watch it here.'}
        {kind !== 'image' && (
          <Button size="small" icon="play" busy={isRequested} onClick={() => setRequested(true)}>
            {`Load ${kind} preview`}
          </Button>
        )}
      </div>
    )
  const media = { src, className: 'qv-studio-media', onError: () => setBroken(true) }
  if (kind === 'image') return <img {...media} alt={label} />
  const Media = kind
  return (
    <Media {...media} ref={player} controls playsInline preload="metadata" aria-label={label} />
  )
}

type Playback = Pick<StudioMediaPlayerProps, 'seekTo' | 'clipRange' | 'shouldPlay' | 'onPlayer'> & {
  src: string | undefined
}

/**
 * Controls the playback of a media file: seeks to the requested position, or plays only the
 * requested part of the file.
 */
function useMediaPlayback({ src, seekTo, clipRange, shouldPlay, onPlayer }: Playback) {
  const [media, setMedia] = useState<HTMLMediaElement | null>(null)
  const notifyPlayer = useEffectEvent((video: HTMLVideoElement | null) => onPlayer?.(video))
  useEffect(() => {
    if (!(media instanceof HTMLVideoElement)) return undefined
    notifyPlayer(media)
    return () => notifyPlayer(null)
  }, [media])
  useEffect(() => (media ? pauseOtherMediaOnPlay(media) : undefined), [media])
  useEffect(
    () => (media && seekTo !== undefined ? pauseAndSeek(media, seekTo) : undefined),
    [media, src, seekTo],
  )
  const { start, end } = clipRange ?? {}
  useEffect(
    () =>
      media && start !== undefined && end !== undefined
        ? restrictPlaybackToClip(media, { start, end })
        : undefined,
    [media, start, end],
  )
  useEffect(() => {
    if (media && shouldPlay) playFromStart(media)
  }, [media, shouldPlay])
  return setMedia
}
