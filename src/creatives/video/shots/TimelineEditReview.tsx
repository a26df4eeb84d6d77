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
} from './timelineRules.ts'
import { useTimelineEdit, useStateUntilMovieEditChanges } from './useEdits.ts'

interface TimelineEditReviewProps {
  render: VideoRender
  lockReason: string | null
}

/**
 * Shows how an edit of the timeline would change the movie. The user reviews this before submitting
 * the edit.
 */
export function TimelineEditReview({ render, lockReason }: TimelineEditReviewProps) {
  const studio = useVideoStudio()
  const [editError, setEditError] = useStateUntilMovieEditChanges<string>()
  const [isReviewing, setReviewing] = useStateUntilMovieEditChanges<true>()
  const plan = getRenderPlan(render)
  const movieFacts = useVideo(({ options, timelineEdit }) => {
    const editedShot = plan?.shots.find(({ index }) => index === timelineEdit?.current.shot)
    return {
      shotSeconds: editedShot?.seconds || 4,
      movieSeconds: plan?.seconds ?? 0,
      maxMovieSeconds: getMaxVideoSeconds(options),
      count: plan?.shots.length ?? 0,
      maxShots: options?.max_shots ?? 12,
    }
  })
  const { action, seconds, hasNewFootage, isClipReviewed } = useTimelineEdit((edit) => ({
    action: edit.action,
    seconds: formatSecondsWithoutUnit(getMovieSecondsAfterEdit(edit, movieFacts)),
    hasNewFootage: needsNewFootage(edit),
    isClipReviewed: needsClipReview(edit),
  }))
  const isLocked = lockReason !== null
  const isBusy = useVideo((state) => state.busy)

  /** Returns the edit if it is valid. Otherwise shows the error and returns null. */
  const validateAndGetTimelineEdit = (): TimelineDraft | null => {
    const draft = studio.getState().timelineEdit?.current
    if (!draft) {
      setEditError(null)
      return null
    }
    const newError = getTimelineEditError(draft, movieFacts)
    setEditError(newError)
    return newError ? null : draft
  }
  const submitTimelineEdit = async () => {
    const draft = validateAndGetTimelineEdit()
    if (!draft) return
    const hasPlan = await requestShotEditPlan(studio, render, {
      replace: [],
      clipShot: needsClipReview(draft) ? draft.shot : undefined,
      timelineEdit: toTimelineEdit(draft),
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
              if (validateAndGetTimelineEdit()) setReviewing(true)
            }}
          >
            Review change
          </Button>
          <HintText as="span">
            {lockReason ??
              `${action === 'insert' ? 'Add a new shot' : 'Update this shot'} · New movie: ${seconds} seconds`}
          </HintText>
        </Toolbar>
      </>
    )
  return (
    <div className="qv-shot-decision qv-shape-container">
      <h5>
        {REVIEW_TITLES[action]} · {seconds}-second movie
      </h5>
      <p>
        {hasNewFootage
          ? 'Only the new footage is generated. Other source shots are retained.'
          : 'The movie is assembled from saved media.'}{' '}
        {isClipReviewed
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
