/*
 * Takes the user from an edit to a plan request in two stages. The first button checks the length
 * and opens the choice of scope; picking the clip or the full movie checks the length again and
 * then calls requestPlanForShotEdit. The open choice is held by useStateUntilEditChanges, so a
 * further change to the edit returns to the first stage. A lockReason disables the buttons in both
 * stages, but its text appears only in the first.
 */
import { useState } from 'react'
import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import type { ShotEdit } from '../edits.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import type { CheckLengthOrShowError, ShotStepProps } from './ShotEditor.tsx'
import { describeShotLengthChange } from './shotLength.ts'
import { getShotReferenceFileIds } from './shotReferences.ts'
import { requestPlanForShotEdit, type RenderScope } from './shotRequests.ts'
import { useShotEdit, useStateUntilEditChanges } from './useEdits.ts'

interface ShotEditReviewProps extends ShotStepProps {
  render: VideoRender
  /**
   * Returns whether the length is acceptable. It also has to show the error, because this
   * component simply stops when the result is false.
   */
  checkLengthOrShowError: CheckLengthOrShowError
}

/**
 * Lets the user review and submit the edit of a shot. After every further change, they have to
 * review it again.
 */
export function ShotEditReview({
  shotDetails,
  lockReason,
  render,
  checkLengthOrShowError,
}: ShotEditReviewProps) {
  const studio = useVideoStudio()
  // Falsy at first and again after a change to the edit, which brings back the Review changes
  // button.
  const [isChoosingScope, setChoosingScope] = useStateUntilEditChanges<boolean>()
  // Remembers which button was pressed. state.busy does not tell the scopes apart, so without this
  // both buttons would look busy.
  const [requestedScope, setRequestedScope] = useState<RenderScope | null>(null)
  const { seconds, description, hasVideos } = useShotEdit((edit) => ({
    seconds: edit.seconds,
    description: describeShotEdit(edit, shotDetails.isAudioDriven),
    hasVideos: edit.reference_video_file_ids.length > 0,
  }))
  const isLocked = lockReason !== null
  const isBusy = useVideo((state) => state.busy)
  /** Requests a plan. Nothing is generated until the user confirms it. */
  const requestPlan = (scope: RenderScope) => {
    // The scope is known only now, so the check is repeated with it. A length that passed in the
    // first stage may still be refused for a full movie.
    if (!checkLengthOrShowError({ isMovieRegenerated: scope === 'movie' })) return
    setRequestedScope(scope)
    // The promise is not awaited; the buttons take their progress from state.busy instead.
    void requestPlanForShotEdit(studio, render, scope)
  }
  if (!isChoosingScope)
    return (
      <Toolbar className="qv-shot-end">
        <Button
          tone="primary"
          disabled={isLocked}
          onClick={() => {
            if (checkLengthOrShowError()) setChoosingScope(true)
          }}
        >
          Review changes
        </Button>
        {lockReason && <HintText as="span">{lockReason}</HintText>}
      </Toolbar>
    )
  return (
    <div className="qv-shot-decision qv-shape-container">
      <h5>Shot {shotDetails.index} · choose what to render</h5>
      {shotDetails.canChangeLength && (
        <p>Duration: {describeShotLengthChange(seconds, shotDetails)}.</p>
      )}
      <p>
        {description} The refreshed movie is assembled in the background; the player opens on this
        clip so you can review it without starting at the beginning.
      </p>
      <HintText>
        Regenerate Full Movie remakes every generated shot in this plan. Still and title cards are
        reassembled. If you chose to keep this shot’s footage, this action regenerates it too.
      </HintText>
      {hasVideos && (
        <HintText>
          Uploaded video contributes a sampled still frame to the renderer; its soundtrack and
          motion are not inserted.
        </HintText>
      )}
      <Toolbar>
        <Button
          tone="primary"
          busy={isBusy && requestedScope === 'clip'}
          disabled={isLocked}
          onClick={() => requestPlan('clip')}
        >
          Review clip
        </Button>
        <Button
          busy={isBusy && requestedScope === 'movie'}
          disabled={isLocked}
          onClick={() => requestPlan('movie')}
        >
          Review full movie
        </Button>
        <Button tone="quiet" disabled={isLocked} onClick={() => setChoosingScope(false)}>
          Keep Editing
        </Button>
      </Toolbar>
    </div>
  )
}

function describeShotEdit(edit: ShotEdit, isAudioDriven: boolean): string {
  const hasNewFootage = edit.mode === 'regenerate'
  // Audio-driven shots get their own wording in both modes and return here, so visual references
  // are mentioned only for other shots.
  if (isAudioDriven)
    return hasNewFootage
      ? 'Regenerate this clip using the same approved audio range.'
      : 'Keep the native footage and sound while updating its captions. No new provider generation.'
  if (!hasNewFootage)
    return 'Keep the saved footage and update its duration, caption, font, color or voice.'
  // Files and frames from saved clips are kept in different fields, so both are checked. One clip
  // frame without any file is enough to mention references.
  const hasReferences =
    getShotReferenceFileIds(edit).length > 0 || edit.reference_clip_frames.length > 0
  return hasReferences
    ? 'Regenerate this clip with your direction and the selected visual references.'
    : 'Regenerate this clip with your direction.'
}
