import { Button, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getSavedClip } from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { editClipAgain } from '../shots/openEdits.ts'
import { requestRenderPlan } from '../studio/requestRenderPlan.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { ShotFrameComparison } from './ShotFrameComparison.tsx'
import { UnsavedBriefNotice } from './UnsavedBriefNotice.tsx'
import { useRenderActionState } from './useRenderActionState.ts'

interface ClipReviewProps {
  render: VideoRender
  fileId: number
}

/**
 * Lets the user review a regenerated shot of a movie. The movie keeps the old shot until the user
 * approves the new one.
 */
export function NewClipReview({ render, fileId }: ClipReviewProps) {
  const studio = useVideoStudio()
  const { isIdleAndSaved } = useRenderActionState(render)
  const editedShot = getRenderPlan(render)?.clip_review
  const shotNumber = editedShot?.shot
  const originalMovie = useVideo(({ renders }) =>
    renders.find(({ id }) => id === editedShot?.source_render_id),
  )
  const automaticReview = render.production?.review
  const hasPassedReview = render.status === 'clip_ready'
  const hasWrongCharacter = automaticReview?.identity_check?.status === 'mismatch'
  const originalClip = originalMovie && getSavedClip(originalMovie, shotNumber)
  const newClip = getSavedClip(render, shotNumber)
  /** Requests the plan for a new movie that contains the clip. */
  const approveClip = () => void requestRenderPlan(studio, { reusedRender: render })
  return (
    <section className="qv-clip-review" aria-label="Clip review">
      <h4>
        {hasPassedReview
          ? `Review shot ${shotNumber ?? ''} before assembling the movie`
          : 'This edited clip did not pass the requested change check'}
      </h4>
      <p>
        {hasPassedReview
          ? 'Only this edited clip has been delivered. Your previous full movie is still available in Versions. Watch the clip, then approve it to assemble a new full movie from retained shots.'
          : `The reviewer ${describeMissingChange(render)}. The clip is saved, and your previous full movie remains unchanged. Nothing was retried automatically.`}
      </p>
      <StudioMediaPlayer fileId={fileId} kind="video" label={`Edited shot ${shotNumber ?? ''}`} />
      <Toolbar>
        <Button
          tone={hasPassedReview && !hasWrongCharacter ? 'primary' : 'secondary'}
          disabled={!isIdleAndSaved || hasWrongCharacter}
          onClick={approveClip}
        >
          {getClipApprovalLabel(hasPassedReview, hasWrongCharacter)}
        </Button>
        <Button disabled={!isIdleAndSaved} onClick={() => editClipAgain(studio, render)}>
          Edit this shot again
        </Button>
      </Toolbar>
      <UnsavedBriefNotice />
      {automaticReview?.revision_check?.explanation && (
        <p>{automaticReview.revision_check.explanation}</p>
      )}
      {automaticReview?.identity_check && (
        <p>
          Character match: {automaticReview.identity_check.status}
          {automaticReview.identity_check.explanation &&
            ` · ${automaticReview.identity_check.explanation}`}
        </p>
      )}
      {originalClip && newClip && (
        <ShotFrameComparison before={originalClip.file_id} after={newClip.file_id} />
      )}
    </section>
  )
}

/** Returns what the automatic review says about a clip that hasn't passed it. */
const describeMissingChange = ({ production }: VideoRender): string =>
  production?.revision_review_status === 'violated'
    ? 'observed that the requested change is still missing'
    : 'could not confirm the requested change'

function getClipApprovalLabel(hasPassedReview: boolean, hasWrongCharacter: boolean): string {
  if (hasPassedReview) return 'Approve clip & assemble full movie'
  return hasWrongCharacter
    ? 'Character differs · edit again'
    : 'Use this clip anyway · assemble full movie'
}
