/*
 * Plays a saved clip for two pickers, one that marks a range and one that selects a frame, both
 * built on the same hook and the same view. useClipPlayer holds the video element, the playhead
 * and the loaded length; ClipPlayer renders the element and reports its events back to the hook.
 * The pickers keep the moving playhead to themselves and tell their parent about a choice only
 * when a button is pressed. Reading a position from the clip needs a mounted video element, so
 * those buttons stay disabled until there is one.
 */
import { useEffect, useState, type ReactNode } from 'react'
import {
  Button,
  HintText,
  Notice,
  RangeField,
  Toolbar,
  useMediaFile,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { restrictPlaybackToClip, pauseOtherMediaOnPlay } from '../../media/playback.ts'
import '../../media/studio-media.css'
import {
  clampTimeToClip,
  getUsableClipSeconds,
  getRangeWithNewEnd,
  getRangeWithNewStart,
  formatClipSeconds,
  roundToHundredths,
  type MarkedRange,
} from './clipTimes.ts'

interface SavedClipProps {
  fileId: number
  /**
   * Used in the accessible labels of the player; loading depends on fileId alone.
   */
  shot: number
  /**
   * The expected length of the clip, in seconds. The player uses the actual length once the clip
   * has loaded.
   */
  sourceSeconds: number
  disabled: boolean
}

interface MistakeRangePickerProps extends SavedClipProps {
  /** How much of the clip the movie uses, in seconds. */
  usedSeconds: number
  range: MarkedRange
  /**
   * Receives a whole range, not a single end. Clearing passes null for both ends.
   */
  onRange: (range: MarkedRange) => void
}

/** Lets the user mark the part of a saved clip that contains a mistake. */
export function ClipMistakeRangePicker({
  usedSeconds,
  range,
  onRange,
  ...clip
}: MistakeRangePickerProps) {
  const { disabled } = clip
  const player = useClipPlayer(clip, { usedSeconds })
  const { currentTime, usableSeconds, video } = player
  const { focus_start, focus_end } = range
  // Clear range checks `disabled` instead of this, so a mark can still be removed when the clip
  // has not loaded.
  const isDisabled = disabled || !video
  // Playing and highlighting need both ends, whereas Clear range is enabled as soon as either one
  // is set.
  const isMarked = focus_start !== null && focus_end !== null
  // Moves to the start of the range, limits playback to it and then plays. The limit is lifted at
  // the next pause, or when play() is rejected and playback never starts, so it does not linger
  // for later use of the native controls. A pause that comes before playback has begun can trigger
  // both paths for one attempt.
  const playMarkedRange = () => {
    if (!video || !isMarked) return
    player.seek(focus_start)
    const removeClipLimit = restrictPlaybackToClip(video, { start: focus_start, end: focus_end })
    video.addEventListener('pause', removeClipLimit, { once: true })
    video.play().catch(removeClipLimit)
  }
  return (
    <ClipPlayer {...clip} player={player}>
      <Toolbar>
        <Button
          size="small"
          disabled={isDisabled}
          onClick={() => onRange(getRangeWithNewStart(range, currentTime, usableSeconds))}
        >
          Set start here
        </Button>
        <Button
          size="small"
          disabled={isDisabled}
          onClick={() => onRange(getRangeWithNewEnd(range, currentTime, usableSeconds))}
        >
          Set end here
        </Button>
        <Button
          size="small"
          icon="play"
          disabled={isDisabled || !isMarked}
          onClick={playMarkedRange}
        >
          Play marked range
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={disabled || (focus_start === null && focus_end === null)}
          onClick={() => onRange({ focus_start: null, focus_end: null })}
        >
          Clear range
        </Button>
      </Toolbar>
      <MarkedRangeGuide range={range} clipSeconds={usableSeconds} />
      <HintText>
        Move the playhead, then press Set start here or Set end here. The arrows show the selected
        range. The video is the full saved source
        {player.wholeSeconds > usedSeconds + 0.2 &&
          `; the movie uses ${formatClipSeconds(usedSeconds)} of it`}
        .
      </HintText>
    </ClipPlayer>
  )
}

function MarkedRangeGuide({ range, clipSeconds }: { range: MarkedRange; clipSeconds: number }) {
  const { focus_start, focus_end } = range
  const isMarked = focus_start !== null && focus_end !== null
  // Position on the rail as a percentage, held between 0 and 100 so that a mark beyond the current
  // length stays on it. In a clip of 10 seconds, 2.5 becomes 25 and 12 becomes 100.
  const toPercentOfClip = (seconds: number) =>
    Math.max(0, Math.min(100, (seconds / clipSeconds) * 100))
  const start = toPercentOfClip(focus_start ?? 0)
  // An unset end sits at the far right, and the end is not allowed to fall left of the start. In a
  // clip of 10 seconds, marks at 2.5 and 4 give 25 and 40, so the highlight gets left 25% and
  // right 60%.
  const end = Math.max(start, toPercentOfClip(focus_end ?? clipSeconds))
  // The rail is hidden from screen readers because the texts below it give the same values.
  // data-marked becomes undefined rather than false, since React would write false as the text
  // "false" and leave the attribute present.
  return (
    <div className="qv-range-guide" role="status">
      <div className="qv-range-rail" data-marked={isMarked || undefined} aria-hidden="true">
        {isMarked && <b style={{ left: `${start}%`, right: `${100 - end}%` }} />}
        <i style={{ left: `${start}%` }} />
        <i style={{ left: `${end}%` }} />
      </div>
      <span>Start {focus_start === null ? 'Not set' : formatClipSeconds(focus_start)}</span>
      <span>
        {isMarked ? `${formatClipSeconds(focus_end - focus_start)} selected` : 'No range marked'}
      </span>
      <span>End {focus_end === null ? 'Not set' : formatClipSeconds(focus_end)}</span>
    </div>
  )
}

interface FramePickerProps extends SavedClipProps {
  /** Time of the selected frame in the clip, in seconds. */
  selectedFrameSeconds: number
  /**
   * Receives a time in seconds that is already clamped to the clip and rounded to hundredths.
   */
  onFrame: (at: number) => void
}

/** Lets the user select one frame of a saved clip. */
export function ClipFramePicker({ selectedFrameSeconds, onFrame, ...clip }: FramePickerProps) {
  // The selected frame only sets where the player starts once its metadata has loaded. Later
  // changes to selectedFrameSeconds update the text but do not move the video.
  const player = useClipPlayer(clip, { startAt: selectedFrameSeconds })
  const { currentTime, usableSeconds, video } = player
  return (
    <ClipPlayer {...clip} player={player}>
      <Toolbar>
        <Button
          size="small"
          disabled={clip.disabled || !video}
          onClick={() => onFrame(roundToHundredths(clampTimeToClip(currentTime, usableSeconds)))}
        >
          Use frame at {formatClipSeconds(currentTime)}
        </Button>
        <HintText as="span">
          Selected reference frame: {formatClipSeconds(selectedFrameSeconds)}
        </HintText>
      </Toolbar>
    </ClipPlayer>
  )
}

/**
 * 1,048,576 bytes, which makes the limit below 268,435,456 bytes.
 */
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

const setVideoTime = (video: HTMLVideoElement, targetTime: number) => {
  video.currentTime = targetTime
}

type ClipPlayerState = ReturnType<typeof useClipPlayer>

/**
 * The range picker passes usedSeconds, which goes into the usable length, and the frame picker
 * passes startAt. Without startAt, loading the metadata does not move the video.
 */
function useClipPlayer(
  { fileId, sourceSeconds }: SavedClipProps,
  { usedSeconds, startAt }: { usedSeconds?: number; startAt?: number },
) {
  const media = useMediaFile(path`/api/files/${fileId}/preview`, CLIP_FILE_OPTIONS)
  // State rather than a ref, so that mounting the video causes a render that enables the controls
  // and runs the effect below. React sets it back to null when the element is removed.
  const [video, setVideo] = useState<HTMLVideoElement | null>(null)
  useEffect(() => (video ? pauseOtherMediaOnPlay(video) : undefined), [video])
  const [playhead, setPlayhead] = useState(0)
  // Null until the metadata gives a finite, positive duration. Until then the expected
  // sourceSeconds stands in for it.
  const [loadedSeconds, setLoadedSeconds] = useState<number | null>(null)
  const usableSeconds = getUsableClipSeconds(sourceSeconds, loadedSeconds, usedSeconds)
  // Updates the playhead along with the video, so the slider moves at once instead of waiting for
  // the next timeupdate event.
  const seekClip = (element: HTMLVideoElement | null, time: number) => {
    setPlayhead(time)
    if (element) setVideoTime(element, time)
  }
  // The native controls can run past the usable part, so currentTime is capped for the slider and
  // the buttons. With 6 usable seconds and the playhead at 8, it is 6.
  return {
    media,
    video,
    setVideo,
    /** Length of the part that the user can play and select here, in seconds. */
    usableSeconds,
    /** Length of the whole saved clip, in seconds. */
    wholeSeconds: loadedSeconds ?? sourceSeconds,
    currentTime: Math.min(playhead, usableSeconds),
    setPlayhead,
    seek: (time: number) => seekClip(video, clampTimeToClip(time, usableSeconds)),
    handleLoadedMetadata(element: HTMLVideoElement) {
      // A media duration can be NaN when unknown or Infinity for an unbounded stream, and neither
      // may replace the expected length.
      const hasDuration = Number.isFinite(element.duration) && element.duration > 0
      const duration = hasDuration ? element.duration : null
      if (duration !== null) setLoadedSeconds(duration)
      if (startAt === undefined) return
      // setLoadedSeconds takes effect only in the next render, so the length is worked out here
      // from the local duration. Using usableSeconds would clamp the start to the length known
      // before loading.
      const newUsableSeconds = getUsableClipSeconds(sourceSeconds, duration)
      seekClip(element, clampTimeToClip(startAt, newUsableSeconds))
    },
  }
}

interface ClipPlayerProps extends SavedClipProps {
  player: ClipPlayerState
  children: ReactNode
}

function ClipPlayer({ shot, disabled, player, children }: ClipPlayerProps) {
  const { media, video, currentTime, usableSeconds } = player
  // Set when the video element itself fails to play. Failures to load the file arrive separately
  // as media.error, and only those offer a retry.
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
        max={usableSeconds}
        step={0.05}
        value={currentTime}
        format={(value) => `${formatClipSeconds(value)} / ${formatClipSeconds(usableSeconds)}`}
        disabled={disabled || !video}
        onChange={player.seek}
      />
      {children}
    </div>
  )
}
