/*
 * Offers the saved clips of a render as tiles and lists the chosen frames below them, each with a
 * player for picking another moment. The reference_clip_frames list in the shot edit is the shared
 * state: adding, moving and removing a frame each build a new list and store it through
 * changeFrames. The shot number links a frame to its clip, and the tile of a chosen shot is
 * disabled so that the shot is not added twice.
 */
import { Button, HintText, PlainList } from '../../../kit/ui/index.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import type { ShotEdit } from '../edits.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import { formatClipSeconds } from './clipTimes.ts'
import { ClipFramePicker } from './ClipFramePicker.tsx'
import { getSavedClips } from './savedClips.ts'
import {
  TOO_MANY_REFERENCES,
  hasStartingFrame,
  hasMaxShotReferences,
  addClipFrame,
} from './shotReferences.ts'
import { useShotEdit } from './useEdits.ts'

interface SavedFramesProps {
  render: VideoRender
  isLocked: boolean
}

/** Lets the user select frames of a movie's existing clips as references for a new shot. */
export function SavedFramePicker({ render, isLocked }: SavedFramesProps) {
  const studio = useVideoStudio()
  const frames = useShotEdit((edit) => edit.reference_clip_frames)
  // Blocks only the tiles. Frames already chosen can still be moved or removed, which is how the
  // user gets back below the limit.
  const blockReason = useShotEdit(getAddFrameBlockReason)
  const clips = getSavedClips(render)
  // Replaces the whole list, so callers must pass the frames they want to keep as well.
  const changeFrames = (newFrames: typeof frames) =>
    changeEditedShot(studio, { reference_clip_frames: newFrames })
  return (
    <div className="qv-shot-step">
      <strong>Frame from saved footage</strong>
      <div
        className="qv-saved-clips"
        role="group"
        aria-label="Saved clips to use as frame references"
      >
        {clips.map(({ shot, fileId, seconds, label }) => {
          const isChosen = frames.some((frame) => frame.shot === shot)
          // The thumbnail is taken at half a second, or halfway through a clip shorter than one
          // second, so its time stays inside the clip. A clip of 4 seconds uses 0.5 and one of 0.6
          // seconds uses 0.3.
          return (
            <button
              key={shot}
              type="button"
              className="qv-saved-frame qv-shape-container"
              aria-label={`Use a frame from ${label}`}
              title={blockReason}
              disabled={isLocked || isChosen || blockReason !== undefined}
              onClick={() => changeFrames(addClipFrame(frames, shot, seconds))}
            >
              <span className="qv-shot-file">
                <VideoPosterFrame
                  fileId={fileId}
                  time={Math.min(0.5, seconds / 2)}
                  label={`Shot ${shot} thumbnail`}
                />
              </span>
              <strong>Shot {shot}</strong>
              <small>{label}</small>
              <span>{isChosen ? 'Selected' : 'Choose frame'}</span>
            </button>
          )
        })}
      </div>
      <PlainList className="qv-chosen-frames">
        {frames.map(({ shot, at: frameSeconds }) => {
          // A chosen frame can be left without a matching clip. Its time and Remove button are
          // still shown then, so the user can drop it.
          const clip = clips.find((each) => each.shot === shot)
          // Picking another moment replaces only the entry with this shot number and keeps the
          // order of the list.
          return (
            <li key={shot}>
              <strong>
                Saved shot {shot} · {formatClipSeconds(frameSeconds)}
              </strong>
              {clip ? (
                <ClipFramePicker
                  key={clip.fileId}
                  fileId={clip.fileId}
                  shot={shot}
                  sourceSeconds={clip.seconds}
                  selectedFrameSeconds={frameSeconds}
                  disabled={isLocked}
                  onFrame={(next) =>
                    changeFrames(
                      frames.map((frame) => (frame.shot === shot ? { shot, at: next } : frame)),
                    )
                  }
                />
              ) : (
                <HintText>The saved source clip is unavailable.</HintText>
              )}
              <Button
                size="small"
                tone="quiet"
                aria-label={`Remove the shot ${shot} frame`}
                disabled={isLocked}
                onClick={() => changeFrames(frames.filter((frame) => frame.shot !== shot))}
              >
                Remove
              </Button>
            </li>
          )
        })}
      </PlainList>
    </div>
  )
}

/** Returns why no other frame can be added as a reference, or undefined if one can. */
function getAddFrameBlockReason(edit: ShotEdit): string | undefined {
  // The limit is checked first, so its message is the one shown when both reasons apply.
  if (hasMaxShotReferences(edit)) return TOO_MANY_REFERENCES
  return hasStartingFrame(edit) ? 'Remove the exact starting frame first' : undefined
}
