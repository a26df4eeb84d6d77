import { Button, HintText, ActionError, Toolbar } from '../../../kit/ui/index.ts'
import type { TimelineDraft } from '../edits.ts'
import { getMaxVideoSeconds } from '../options.ts'
import { getRenderPlan, formatSecondsWithoutUnit } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { requestShotEditPlan } from './shotRequests.ts'
import {
  toTimelineEdit,
  needsClipReview,
  getMovieSecondsAfterEdit,
  needsNewFootage,
  getTimelineEditError,
  type MovieDetails,
} from './timelineRules.ts'
import { useTimelineEdit, useStateUntilMovieEditChanges } from './useEdits.ts'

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
  const [editError, setEditError] = useStateUntilMovieEditChanges<string>()
  const [isReviewing, setReviewing] = useStateUntilMovieEditChanges<true>()
  const movieDetails = useMovieDetails(render)
  const { action, newMovieSeconds, hasNewFootage, hasClipToReview } = useTimelineEdit((edit) => ({
    action: edit.action,
    newMovieSeconds: formatSecondsWithoutUnit(getMovieSecondsAfterEdit(edit, movieDetails)),
    hasNewFootage: needsNewFootage(edit),
    hasClipToReview: needsClipReview(edit),
  }))
  const isLocked = lockReason !== null
  const isBusy = useVideo((state) => state.busy)

  /** Returns the edit if it is valid. Otherwise shows the error and returns null. */
  const getEditOrShowError = (): TimelineDraft | null => {
    const edit = studio.getState().timelineEdit?.current ?? null
    const newError = edit && getTimelineEditError(edit, movieDetails)
    setEditError(newError)
    return newError ? null : edit
  }
  const submitTimelineEdit = async () => {
    const edit = getEditOrShowError()
    if (!edit) return
    const hasPlan = await requestShotEditPlan(studio, render, {
      replace: [],
      clipShot: needsClipReview(edit) ? edit.shot : undefined,
      timelineEdit: toTimelineEdit(edit),
    })
    if (!hasPlan) setEditError(PLAN_FAILED)
  }

  if (!isReviewing)
    return (
      <>
        <ActionError>{editError}</ActionError>
        <Toolbar className="qv-shot-end">
          <Button
            tone="primary"
            disabled={isLocked}
            onClick={() => {
              if (getEditOrShowError()) setReviewing(true)
            }}
          >
            Review change
          </Button>
          <HintText as="span">
            {lockReason ??
              `${action === 'insert' ? 'Add a new shot' : 'Update this shot'} · New movie: ${newMovieSeconds} seconds`}
          </HintText>
        </Toolbar>
      </>
    )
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
      <ActionError>{editError}</ActionError>
      <Toolbar>
        <Button
          tone="primary"
          busy={isBusy}
          disabled={isLocked}
          onClick={() => void submitTimelineEdit()}
        >
          {getTimelineSubmitLabel(action, hasNewFootage)}
        </Button>
        <Button tone="quiet" disabled={isLocked} onClick={() => setReviewing(null)}>
          Keep editing
        </Button>
      </Toolbar>
    </div>
  )
}

/** Length in seconds to assume for a shot whose length is unknown. */
const DEFAULT_SHOT_SECONDS = 4
/** The limit to assume until the service has reported one. */
const DEFAULT_MAX_SHOTS = 12

/** Returns the lengths and limits that determine whether the timeline edit is possible. */
const useMovieDetails = (render: VideoRender): MovieDetails =>
  useVideo(({ options, timelineEdit }) => {
    const { shots = [], seconds = 0 } = getRenderPlan(render) ?? {}
    const editedShot = shots.find(({ index }) => index === timelineEdit?.current.shot)
    return {
      shotSeconds: editedShot?.seconds || DEFAULT_SHOT_SECONDS,
      movieSeconds: seconds,
      maxMovieSeconds: getMaxVideoSeconds(options),
      count: shots.length,
      maxShots: options?.max_shots ?? DEFAULT_MAX_SHOTS,
    }
  })

const PLAN_FAILED =
  'The change was not submitted. Check the status message above; the previous movie is still available.'

const REVIEW_TITLES: Record<TimelineDraft['action'], string> = {
  insert: 'Insert a new shot',
  remove: 'Remove this shot',
  move: 'Move this shot',
  replace: 'Replace this visual',
}

function getTimelineSubmitLabel(action: TimelineDraft['action'], hasNewFootage: boolean): string {
  if (action === 'insert')
    return hasNewFootage ? 'Generate added shot and assemble' : 'Add shot and assemble'
  return action === 'replace' && hasNewFootage
    ? 'Generate replacement clip'
    : 'Assemble new version'
}
