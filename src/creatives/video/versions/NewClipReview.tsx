import { Button, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getShotClip } from '../plannedShots.ts'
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
  const clipReview = getRenderPlan(render)?.clip_review
  const sourceRender = useVideo(({ renders }) =>
    renders.find(({ id }) => id === clipReview?.source_render_id),
  )
  const { review } = render.production ?? {}
  const hasPassedCheck = render.status === 'clip_ready'
  const hasWrongCharacter = review?.identity_check?.status === 'mismatch'
  const originalClip = sourceRender && getShotClip(sourceRender, clipReview?.shot)
  const newClip = getShotClip(render, clipReview?.shot)
  return (
    <section className="qv-clip-review" aria-label="Clip review">
      <h4>
        {hasPassedCheck
          ? `Review shot ${clipReview?.shot ?? ''} before assembling the movie`
          : 'This edited clip did not pass the requested change check'}
      </h4>
      <p>
        {hasPassedCheck
          ? PASSED_TEXT
          : `The reviewer ${describeRevisionReviewResult(render)}. ${KEPT_TEXT}`}
      </p>
      <StudioMediaPlayer
        fileId={fileId}
        kind="video"
        label={`Edited shot ${clipReview?.shot ?? ''}`}
      />
      <Toolbar>
        <Button
          tone={hasPassedCheck && !hasWrongCharacter ? 'primary' : 'secondary'}
          disabled={!isIdleAndSaved || hasWrongCharacter}
          onClick={() => void requestRenderPlan(studio, { reusedRender: render })}
        >
          {getClipApprovalLabel(hasPassedCheck, hasWrongCharacter)}
        </Button>
        <Button disabled={!isIdleAndSaved} onClick={() => editClipAgain(studio, render)}>
          Edit this shot again
        </Button>
      </Toolbar>
      <UnsavedBriefNotice />
      {review?.revision_check?.explanation && <p>{review.revision_check.explanation}</p>}
      {review?.identity_check && (
        <p>
          Character match: {review.identity_check.status}
          {review.identity_check.explanation && ` · ${review.identity_check.explanation}`}
        </p>
      )}
      {originalClip && newClip && (
        <ShotFrameComparison before={originalClip.file_id} after={newClip.file_id} />
      )}
    </section>
  )
}

const PASSED_TEXT =
  'Only this edited clip has been delivered. Your previous full movie is still available in Versions. Watch the clip, then approve it to assemble a new full movie from retained shots.'
const KEPT_TEXT =
  'The clip is saved, and your previous full movie remains unchanged. Nothing was retried automatically.'

const describeRevisionReviewResult = ({ production }: VideoRender): string =>
  production?.revision_review_status === 'violated'
    ? 'observed that the requested change is still missing'
    : 'could not confirm the requested change'

function getClipApprovalLabel(hasPassedCheck: boolean, hasWrongCharacter: boolean): string {
  if (hasPassedCheck) return 'Approve clip & assemble full movie'
  return hasWrongCharacter
    ? 'Character differs · edit again'
    : 'Use this clip anyway · assemble full movie'
}
