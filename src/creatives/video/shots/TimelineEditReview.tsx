/*
 * Takes a timeline edit through a review step and then requests a plan for the new movie. The
 * first view validates the edit and opens the confirmation, whose submit button validates it once
 * more and sends it. The error and the open review are both kept in state that resets when the
 * edit changes, so a confirmation can't outlive the edit it describes. Rules such as length, new
 * footage and clip review come from `timelineRules`, which keeps the texts consistent with what is
 * submitted.
 */
import { Button, HintText, ActionError, Toolbar } from '../../../kit/ui/index.ts'
import type { TimelineDraft } from '../edits.ts'
import { formatSecondsWithoutUnit } from '../plannedShots.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { requestPlanForEdit } from './shotRequests.ts'
import {
  toTimelineEdit,
  needsClipReview,
  getMovieSecondsAfterEdit,
  needsNewFootage,
  getTimelineEditError,
} from './timelineRules.ts'
import { useStateUntilEditChanges, useTimelineEdit, useTimelineLimits } from './useEdits.ts'

interface TimelineEditReviewProps {
  render: VideoRender
  lockReason: string | null
}

/**
 * Lets the user review how an edit of the timeline would change the movie, and then submit it. The
 * review closes when the user changes the edit.
 */
export function TimelineEditReview({ render, lockReason }: TimelineEditReviewProps) {
  const studio = useVideoStudio()
  const [editError, setEditError] = useStateUntilEditChanges<string>()
  const [isReviewing, setReviewing] = useStateUntilEditChanges<boolean>()
  // Used for the new length of the movie as well as for the validation, so both are based on the
  // same version.
  const limits = useTimelineLimits(render)
  const isNewShot = useTimelineEdit(({ action }) => action === 'insert')
  const newMovieSeconds = useTimelineEdit((edit) =>
    formatSecondsWithoutUnit(getMovieSecondsAfterEdit(edit, limits)),
  )

  /** Returns the edit if it is valid, and null otherwise. Shows or hides the error accordingly. */
  const getEditOrShowError = (): TimelineDraft | null => {
    // Reads the store at the time of the call. There are three outcomes: without an edit the
    // result is null and no error is shown, an invalid edit gives null with its error, and a valid
    // edit is returned while an earlier error is cleared.
    const edit = studio.getState().timelineEdit?.current ?? null
    const newError = edit && getTimelineEditError(edit, limits)
    setEditError(newError)
    return newError ? null : edit
  }
  /** Requests a plan for the edited movie. The user confirms it later, on the new version. */
  const submitTimelineEdit = async () => {
    // Validates again instead of relying on the check that opened the review, and sends exactly
    // the object that was checked.
    const edit = getEditOrShowError()
    if (!edit) return
    // `shotToReview` is set when the replacement clip needs approval before the full movie is
    // assembled. For an edit of shot 3 it is 3 in that case and undefined otherwise.
    const hasPlan = await requestPlanForEdit(studio, render, {
      // `timelineEdit` already contains the shot that changes. No other shot is generated again.
      regeneratedShots: [],
      shotToReview: needsClipReview(edit) ? edit.shot : undefined,
      timelineEdit: toTimelineEdit(edit),
    })
    // The review stays open after a failure, so the message appears in the confirmation and the
    // user can submit again.
    if (!hasPlan) setEditError(PLAN_FAILED)
  }

  // This return has to stay below all hooks of the component. The confirmation also gets
  // `editError`, because the `ActionError` of the first view isn't rendered during the review.
  if (isReviewing)
    return (
      <TimelineEditConfirmation
        newMovieSeconds={newMovieSeconds}
        error={editError}
        isLocked={lockReason !== null}
        onSubmit={() => void submitTimelineEdit()}
        onCancel={() => setReviewing(false)}
      />
    )
  return (
    <>
      <ActionError>{editError}</ActionError>
      <Toolbar className="qv-shot-end">
        <Button
          tone="primary"
          disabled={lockReason !== null}
          onClick={() => {
            // Opens the review for a valid edit. Otherwise the error above the button explains
            // what to change.
            if (getEditOrShowError()) setReviewing(true)
          }}
        >
          Review change
        </Button>
        <HintText as="span">
          {lockReason ??
            `${isNewShot ? 'Add a new shot' : 'Update this shot'} · New movie: ${newMovieSeconds} seconds`}
        </HintText>
      </Toolbar>
    </>
  )
}

interface TimelineEditConfirmationProps {
  newMovieSeconds: string
  error: string | null
  isLocked: boolean
  onSubmit: () => void
  onCancel: () => void
}

/** Explains what will be generated and assembled, with a button to submit the edit. */
function TimelineEditConfirmation({
  newMovieSeconds,
  error,
  isLocked,
  onSubmit,
  onCancel,
}: TimelineEditConfirmationProps) {
  const isBusy = useVideo((state) => state.busy)
  // The two flags control separate sentences: one says whether footage is generated, the other
  // whether the user approves a clip before the movie is assembled.
  const { action, hasNewFootage, hasClipToReview } = useTimelineEdit((edit) => ({
    action: edit.action,
    hasNewFootage: needsNewFootage(edit),
    hasClipToReview: needsClipReview(edit),
  }))
  return (
    <div className="qv-shot-decision qv-shape-container">
      <h5>
        {REVIEW_TITLES[action]} · {newMovieSeconds}-second movie
      </h5>
      <p>
        {hasNewFootage
          ? 'Only the new footage is generated. Other source shots are retained.'
          : 'The movie is assembled from saved media.'}{' '}
        {hasClipToReview
          ? 'Watch the replacement clip and approve it before assembling the full movie.'
          : 'A new full movie is assembled; the previous version remains available.'}
      </p>
      <ActionError>{error}</ActionError>
      <Toolbar>
        <Button tone="primary" busy={isBusy} disabled={isLocked} onClick={onSubmit}>
          {getTimelineSubmitLabel(action, hasNewFootage)}
        </Button>
        <Button tone="quiet" disabled={isLocked} onClick={onCancel}>
          Keep editing
        </Button>
      </Toolbar>
    </div>
  )
}

const PLAN_FAILED =
  'The change was not submitted. Check the status message above; the previous movie is still available.'

/**
 * Typed as a `Record` over all actions, so adding an action without a title fails type checking.
 */
const REVIEW_TITLES: Record<TimelineDraft['action'], string> = {
  insert: 'Insert a new shot',
  remove: 'Remove this shot',
  move: 'Move this shot',
  replace: 'Replace this visual',
}

/**
 * Names what happens first after submitting. A replacement with new footage mentions just the
 * clip, while an insertion with new footage also mentions assembling.
 */
function getTimelineSubmitLabel(action: TimelineDraft['action'], hasNewFootage: boolean): string {
  if (action === 'insert')
    return hasNewFootage ? 'Generate added shot and assemble' : 'Add shot and assemble'
  // Moving, removing and replacing with saved media all end up at "Assemble new version", because
  // no footage has to be named for them.
  return action === 'replace' && hasNewFootage
    ? 'Generate replacement clip'
    : 'Assemble new version'
}
