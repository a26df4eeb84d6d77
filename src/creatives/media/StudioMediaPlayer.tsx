import { useEffect, useEffectEvent, useState } from 'react'
import { Button, Notice, useMedia } from '../../kit/ui/index.ts'
import { isNativeShell } from '../../lib/session.ts'
import { path } from '../../lib/urls.ts'
import { keepToClip, playAlone, playFromStart, showMoment, type ClipRange } from './playback.ts'
import './studio-media.css'

/** The types of media files in the studio. */
export type MediaKind = 'image' | 'video' | 'audio'

interface StudioMediaPlayerProps {
  fileId: number
  kind: MediaKind
  /** Description for screen readers. */
  label: string
  /** In seconds. The player pauses at this position at first, and whenever it changes. */
  seekTo?: number | undefined
  /** Only plays this part. */
  clipRange?: ClipRange | undefined
  /** Starts playback from the beginning as soon as this is true. */
  plays?: boolean | undefined
  /** Called with the video element, and with null when it is unmounted. */
  onPlayer?: ((video: HTMLVideoElement | null) => void) | undefined
}

/** Displays a stored picture, or plays a stored video or recording. */
export const StudioMediaPlayer = (props: StudioMediaPlayerProps) => (
  <Player key={`${props.kind} ${props.fileId}`} {...props} />
)

const MB = 1024 ** 2
/** Maximum file sizes. The files have to fit into the memory of a phone. */
const LIMITS: Record<MediaKind, number> = { image: 8 * MB, video: 256 * MB, audio: 16 * MB }

const UNREADABLE = 'This file could not be loaded. Try opening it from Files.'
const UNUSABLE = 'No usable media was returned. Open the file from Files.'
const WORDS = {
  failed: UNREADABLE,
  tooLarge: 'This file is too large for in-app playback. Open it from Files.',
  unusable: UNUSABLE,
}

function Player({ fileId, kind, label, ...playback }: StudioMediaPlayerProps) {
  // The phone app has to load the whole file before it can play. That uses mobile data, so wait
  // until the user asks for it.
  const [isWanted, setWanted] = useState(kind === 'image' || !isNativeShell())
  const [isBroken, setBroken] = useState(false)
  const { src, error, retry } = useMedia(path`/api/files/${fileId}/preview`, {
    accept: `${kind}/*`,
    limit: LIMITS[kind],
    messages: WORDS,
    when: isWanted,
  })
  const player = usePlayback({ src, ...playback })

  if (isBroken || error)
    return (
      <Notice
        tone="error"
        onRetry={() => {
          setBroken(false)
          if (error) void retry()
        }}
      >
        {error ?? UNREADABLE}
      </Notice>
    )
  if (!src)
    return (
      <div className="qv-studio-media-rest qv-shape-container" role="status">
        {isWanted ? 'Loading media…' : 'Load this video to watch it here.'}
        {kind !== 'image' && (
          <Button size="small" icon="play" busy={isWanted} onClick={() => setWanted(true)}>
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

type Playback = Pick<StudioMediaPlayerProps, 'seekTo' | 'clipRange' | 'plays' | 'onPlayer'> & {
  src: string | undefined
}

/** Keeps the player at the requested position, or within the requested part. */
function usePlayback({ src, seekTo, clipRange, plays, onPlayer }: Playback) {
  const [media, setMedia] = useState<HTMLMediaElement | null>(null)
  const tell = useEffectEvent((video: HTMLVideoElement | null) => onPlayer?.(video))
  useEffect(() => {
    if (!(media instanceof HTMLVideoElement)) return undefined
    tell(media)
    return () => tell(null)
  }, [media])
  useEffect(() => (media ? playAlone(media) : undefined), [media])
  useEffect(
    () => (media && seekTo !== undefined ? showMoment(media, seekTo) : undefined),
    [media, src, seekTo],
  )
  const { start, end } = clipRange ?? {}
  useEffect(
    () =>
      media && start !== undefined && end !== undefined
        ? keepToClip(media, { start, end })
        : undefined,
    [media, start, end],
  )
  useEffect(() => {
    if (media && plays) playFromStart(media)
  }, [media, plays])
  return setMedia
}
