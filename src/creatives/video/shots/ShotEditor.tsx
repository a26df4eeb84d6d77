import { useActionRunner, useFocusFirstError } from '../../../kit/data/index.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { DescribeChangeStep } from './DescribeChangeStep.tsx'
import { MarkMistakeStep } from './MarkMistakeStep.tsx'
import { ShotCaptionsStep } from './ShotCaptionsStep.tsx'
import { ShotEditorLayout } from './ShotEditorLayout.tsx'
import { ShotEditReview } from './ShotEditReview.tsx'
import { ShotPromptStep } from './ShotPromptStep.tsx'
import { ShotReferencesStep } from './ShotReferencesStep.tsx'
import { getShotDetails, getShotLengthError, type ShotDetails } from './shotLength.ts'
import { StillPreviewStep } from './StillPreviewStep.tsx'
import { useShotEditLockReason, useShotEdit, useStateUntilEditChanges } from './useEdits.ts'

interface ShotEditorProps {
  render: VideoRender
  shot: number
}

export interface ShotStepProps {
  shotDetails: ShotDetails
  /** Why the shot can't be edited at the moment, or null if it can. */
  lockReason: string | null
}

/**
 * Returns whether the shot can have the length that the user has entered. If not, shows the reason
 * at the field. Set `isMovieRegenerated` if all shots get new footage, even in the mode
 * `keep_footage`.
 */
export type CheckLengthOrShowError = (options?: { isMovieRegenerated?: boolean }) => boolean

/**
 * Editor for changing one shot of a finished movie. The other shots stay the same. If the user keeps
 * the footage of the shot, the steps for new footage are hidden.
 */
export function ShotEditor({ render, shot }: ShotEditorProps) {
  const shotDetails = useVideo(({ options }) => getShotDetails(render, shot, options))
  const title = useBrief((project) => project.title) || 'Video'
  const isStillPreviewPending = useVideo(({ stillPreview }) => Boolean(stillPreview?.pendingSince))
  const isRegenerated = useShotEdit(({ mode }) => mode === 'regenerate')
  const uploadAction = useActionRunner()
  const lockReason = useShotEditLockReason(uploadAction.busy)
  const { lengthError, checkLengthOrShowError } = useShotLengthCheck(shotDetails)
  const stepProps = { shotDetails, lockReason }
  return (
    <ShotEditorLayout
      label={`Edit shot ${shot}`}
      title={`Change shot ${shot}`}
      note={`${title} · review this clip, then move to the next shot when ready`}
      isCloseDisabled={uploadAction.busy || isStillPreviewPending}
    >
      <DescribeChangeStep {...stepProps} lengthError={lengthError} />
      {isRegenerated && (
        <>
          <MarkMistakeStep {...stepProps} />
          <ShotReferencesStep {...stepProps} render={render} uploadAction={uploadAction} />
        </>
      )}
      <ShotCaptionsStep {...stepProps} />
      {isRegenerated && (
        <>
          <ShotPromptStep checkLengthOrShowError={checkLengthOrShowError} />
          <StillPreviewStep
            lockReason={lockReason}
            checkLengthOrShowError={checkLengthOrShowError}
          />
        </>
      )}
      <ShotEditReview
        {...stepProps}
        render={render}
        checkLengthOrShowError={checkLengthOrShowError}
      />
    </ShotEditorLayout>
  )
}

function useShotLengthCheck(shotDetails: ShotDetails) {
  const studio = useVideoStudio()
  const [lengthError, setLengthError] = useStateUntilEditChanges<string>()
  const firstError = useFocusFirstError()
  const checkLengthOrShowError: CheckLengthOrShowError = (options) => {
    const { shotEdit } = studio.getState()
    const newError = shotEdit && getShotLengthError(shotEdit.current, shotDetails, options)
    setLengthError(newError)
    if (!newError) return true
    // Move the focus to the field. This editor isn't a form, so there is no submit event.
    firstError.rememberSubmittedForm()
    firstError.focusAfterRender()
    return false
  }
  return { lengthError, checkLengthOrShowError }
}
