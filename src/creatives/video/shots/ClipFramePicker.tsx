/*
 * Shows a saved clip with a button that reports the playhead's time as the chosen frame. Moving
 * the playhead selects nothing until the button calls `onFrame`; the parent owns the selected time
 * and passes it back in.
 */
import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { ClipPlayer, useClipPlayer, type SavedClipProps } from './ClipPlayer.tsx'
import { clampTimeToClip, formatClipSeconds, roundToHundredths } from './clipTimes.ts'

interface FramePickerProps extends SavedClipProps {
  /** Time of the selected frame in the clip, in seconds. */
  selectedFrameSeconds: number
  onFrame: (at: number) => void
}

/** Lets the user select one frame of a saved clip. */
export function ClipFramePicker({ selectedFrameSeconds, onFrame, ...clip }: FramePickerProps) {
  // `startAt` is applied when the clip's metadata loads, so a later change of the selected frame
  // doesn't move the playhead by itself.
  const player = useClipPlayer(clip, { startAt: selectedFrameSeconds })
  const { currentTime, selectableSeconds, video } = player
  return (
    <ClipPlayer {...clip} player={player}>
      <Toolbar>
        <Button
          size="small"
          disabled={clip.disabled || !video}
          onClick={() =>
            onFrame(roundToHundredths(clampTimeToClip(currentTime, selectableSeconds)))
          }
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
