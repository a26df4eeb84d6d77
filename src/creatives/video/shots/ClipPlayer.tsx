import { useEffect, useState, type ReactNode } from 'react'
import { HintText, Notice, RangeField, useMediaFile } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { pauseOtherMediaOnPlay } from '../../media/playback.ts'
import '../../media/studio-media.css'
import { clampTimeToClip, formatClipSeconds, getSelectableSeconds } from './clipTimes.ts'

export interface SavedClipProps {
  fileId: number
  shot: number
  /**
   * The expected length of the clip, in seconds. The player uses the actual length once the clip
   * has loaded.
   */
  sourceSeconds: number
  disabled: boolean
}

const MB = 1024 ** 2
const CLIP_FILE_OPTIONS = {
  accept: 'video/*',
  limit: 256 * MB,
  messages: {
    failed: 'The saved clip could not be loaded.',
    tooLarge: 'The clip is too large for in-app playback.',
    unusable: 'The saved clip could not be played.',
  },
}

interface ClipPlayerOptions {
  /** How much of the clip the movie uses, in seconds. If set, the rest can't be selected. */
  usedSeconds?: number
  /** The position to show first, in seconds. */
  startAt?: number
}

type ClipPlayerState = ReturnType<typeof useClipPlayer>

/** Returns the state of a `ClipPlayer`, which the buttons below the player also need. */
export function useClipPlayer(
  { fileId, sourceSeconds }: SavedClipProps,
  { usedSeconds, startAt }: ClipPlayerOptions,
) {
  const media = useMediaFile(path`/api/files/${fileId}/preview`, CLIP_FILE_OPTIONS)
  const [video, setVideo] = useState<HTMLVideoElement | null>(null)
  useEffect(() => (video ? pauseOtherMediaOnPlay(video) : undefined), [video])
  const [playhead, setPlayhead] = useState(0)
  const [loadedSeconds, setLoadedSeconds] = useState<number | null>(null)
  const selectableSeconds = getSelectableSeconds(sourceSeconds, loadedSeconds, usedSeconds)

  const seek = (element: HTMLVideoElement | null, time: number) => {
    setPlayhead(time)
    if (element) element.currentTime = time
  }
  const handleLoadedMetadata = (element: HTMLVideoElement) => {
    const hasDuration = Number.isFinite(element.duration) && element.duration > 0
    const duration = hasDuration ? element.duration : null
    if (duration !== null) setLoadedSeconds(duration)
    if (startAt === undefined) return
    // `selectableSeconds` doesn't consider the new duration until the next render.
    const newSelectableSeconds = getSelectableSeconds(sourceSeconds, duration, usedSeconds)
    seek(element, clampTimeToClip(startAt, newSelectableSeconds))
  }

  return {
    media,
    video,
    setVideo,
    /** Length of the whole clip, in seconds. */
    clipSeconds: loadedSeconds ?? sourceSeconds,
    /** Length of the part that the user can play and select here, in seconds. */
    selectableSeconds,
    currentTime: Math.min(playhead, selectableSeconds),
    setPlayhead,
    seek: (time: number) => seek(video, clampTimeToClip(time, selectableSeconds)),
    handleLoadedMetadata,
  }
}

interface ClipPlayerProps extends SavedClipProps {
  player: ClipPlayerState
  children: ReactNode
}

/** Plays a saved clip. The buttons for selecting a part of it are the `children`. */
export function ClipPlayer({ shot, disabled, player, children }: ClipPlayerProps) {
  const { media, video, currentTime, selectableSeconds } = player
  const [isBroken, setBroken] = useState(false)
  return (
    <div className="qv-saved-clip">
      {media.error && (
        <Notice tone="error" onRetry={() => void media.retry()}>
          {media.error}
        </Notice>
      )}
      {isBroken && (
        <Notice tone="error">
          The saved shot cannot be played here. Open the source clip in My Files.
        </Notice>
      )}
      {media.src ? (
        // oxlint-disable-next-line jsx-a11y/media-has-caption -- Saved clips have no captions.
        <video
          ref={player.setVideo}
          className="qv-studio-media"
          src={media.src}
          controls
          playsInline
          preload="metadata"
          aria-label={`Original shot ${shot} playback`}
          onLoadedMetadata={({ currentTarget }) => player.handleLoadedMetadata(currentTarget)}
          onTimeUpdate={({ currentTarget }) => player.setPlayhead(currentTarget.currentTime)}
          onError={() => setBroken(true)}
        />
      ) : (
        !media.error && <HintText role="status">Loading saved clip…</HintText>
      )}
      <RangeField
        label="Scrub original clip"
        aria-label={`Scrub original shot ${shot}`}
        min={0}
        max={selectableSeconds}
        step={0.05}
        value={currentTime}
        format={(value) => `${formatClipSeconds(value)} / ${formatClipSeconds(selectableSeconds)}`}
        disabled={disabled || !video}
        onChange={player.seek}
      />
      {children}
    </div>
  )
}
