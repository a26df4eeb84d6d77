/*
 * Lets the user set the start and end of a range at the playhead, play it and clear it. The parent
 * owns the range: the buttons compute a new one from the current range and the player's time and
 * pass it to `onRange`, and `MarkedRangeGuide` draws what comes back. Start and end can be set in
 * either order, so a range with just one of them is a valid intermediate state.
 */
import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { restrictPlaybackToClip } from '../../media/playback.ts'
import { ClipPlayer, useClipPlayer, type SavedClipProps } from './ClipPlayer.tsx'
import {
  formatClipSeconds,
  getRangeWithNewEnd,
  getRangeWithNewStart,
  type MarkedRange,
} from './clipTimes.ts'

interface MistakeRangePickerProps extends SavedClipProps {
  /** How much of the clip the movie uses, in seconds. */
  usedSeconds: number
  range: MarkedRange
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
  // `usedSeconds` limits the selectable part, so that the user can't mark footage that the movie
  // leaves out.
  const player = useClipPlayer(clip, { usedSeconds })
  const { currentTime, selectableSeconds, video } = player
  const { focus_start, focus_end } = range
  // Clearing the range doesn't need the playhead, so that button ignores this value and works
  // without a loaded video.
  const isPlayerUnavailable = disabled || !video
  // The comparison has to be with null, because 0 is a valid start.
  const isMarked = focus_start !== null && focus_end !== null
  const playMarkedRange = () => {
    if (!video || !isMarked) return
    player.seek(focus_start)
    // The limit applies to the shared video element, so it has to be removed again, or it would
    // also affect normal playback with the video's own controls.
    const removeClipLimit = restrictPlaybackToClip(video, { start: focus_start, end: focus_end })
    video.addEventListener('pause', removeClipLimit, { once: true })
    // `play()` rejects if the browser refuses playback. A pause event may then never come, so the
    // limit is removed here too.
    video.play().catch(removeClipLimit)
  }
  return (
    <ClipPlayer {...clip} player={player}>
      <Toolbar>
        <Button
          size="small"
          disabled={isPlayerUnavailable}
          onClick={() => onRange(getRangeWithNewStart(range, currentTime, selectableSeconds))}
        >
          Set start here
        </Button>
        <Button
          size="small"
          disabled={isPlayerUnavailable}
          onClick={() => onRange(getRangeWithNewEnd(range, currentTime, selectableSeconds))}
        >
          Set end here
        </Button>
        <Button
          size="small"
          icon="play"
          disabled={isPlayerUnavailable || !isMarked}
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
      <MarkedRangeGuide range={range} selectableSeconds={selectableSeconds} />
      <HintText>
        Move the playhead, then press Set start here or Set end here. The arrows show the selected
        range. The video is the full saved source
        {player.clipSeconds > usedSeconds + 0.2 &&
          `; the movie uses ${formatClipSeconds(usedSeconds)} of it`}
        .
      </HintText>
    </ClipPlayer>
  )
}

/**
 * Draws the range as a bar between two arrows and repeats it as text. A missing start puts its
 * arrow at the left end and a missing end at the right end, while the bar appears only if both are
 * set.
 */
function MarkedRangeGuide({
  range,
  selectableSeconds,
}: {
  range: MarkedRange
  selectableSeconds: number
}) {
  const { focus_start, focus_end } = range
  const isMarked = focus_start !== null && focus_end !== null
  // In a clip with 8 selectable seconds, 2 becomes 25. A mark at 10 would be 125 and is limited to
  // 100, so that the arrow stays on the rail.
  const toPercentOfClip = (seconds: number) =>
    Math.max(0, Math.min(100, (seconds / selectableSeconds) * 100))
  const start = toPercentOfClip(focus_start ?? 0)
  // The end is never left of the start, which keeps the bar's width from becoming negative. For 2
  // to 6 of 8 seconds, the bar gets `left` 25% and `right` 100 - 75 = 25%.
  const end = Math.max(start, toPercentOfClip(focus_end ?? selectableSeconds))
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
