import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { SaveButton } from '../../kit/SaveButton.tsx'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { requestRenderPlan } from '../studio/requestRenderPlan.ts'
import { queueVideoBriefSave } from '../studio/saveVideoBrief.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'
import { useGenerationBlockReason, useIsRequiredRecordingMissing } from './readinessHooks.ts'

/** `isNextStep` highlights the button while there are unsaved changes. */
export function SaveVideoBriefButton({ isNextStep = false }) {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const dirty = useBriefState((state) => state.dirty)
  return (
    <SaveButton
      size="small"
      tone={dirty && isNextStep ? 'primary' : 'secondary'}
      icon={dirty ? undefined : 'check'}
      busy={dirty && busy}
      disabled={!dirty}
      onClick={() => void queueVideoBriefSave(studio)}
    >
      {dirty ? 'Save video brief' : 'Brief saved'}
    </SaveButton>
  )
}

/**
 * Button that saves the brief and requests a plan for the video. Nothing is generated until the
 * user confirms the plan. `isNextStep` highlights the button even if there are unsaved changes.
 */
export function GenerateVideoButton({ isNextStep = false }) {
  const studio = useVideoStudio()
  const blockReason = useGenerationBlockReason()
  const { isPreparing, isBrief } = useVideo((state) => ({
    isPreparing: state.preparingSince !== null,
    isBrief: state.section === 'Brief',
  }))
  const dirty = useBriefState((state) => state.dirty)
  // Only highlight this button on the Brief tab. On the "Generated videos" tab, the next step is to
  // confirm the plan that is waiting there.
  const isPrimary = isBrief && (isNextStep || !dirty) && blockReason === ''
  return (
    <Button
      size="small"
      tone={isPrimary ? 'primary' : 'secondary'}
      busy={isPreparing}
      disabled={blockReason !== ''}
      onClick={() => void requestRenderPlan(studio)}
    >
      {isPreparing ? 'Preparing plan…' : 'Generate video'}
    </Button>
  )
}

/** Controls for generating a short test video, which shows how the AI interprets the brief. */
export function TestVideoControls() {
  const studio = useVideoStudio()
  const blockReason = useGenerationBlockReason()
  return (
    <>
      <Toolbar>
        <Button
          size="small"
          disabled={blockReason !== ''}
          onClick={() => void requestRenderPlan(studio, { sample: true })}
        >
          Generate an 8-second test
        </Button>
        <ReviewAudioButton />
      </Toolbar>
      <HintText>
        {blockReason || 'One generated clip for a Simple test. Your changes are saved first.'}
      </HintText>
    </>
  )
}

/**
 * Button that opens the sound section of the video brief. It is only displayed while a required
 * recording is missing. `isNextStep` highlights it.
 */
export function ReviewAudioButton({ isNextStep = false }) {
  const studio = useVideoStudio()
  const isNeeded = useIsRequiredRecordingMissing()
  if (!isNeeded) return null
  return (
    <Button
      size="small"
      tone={isNextStep ? 'primary' : 'secondary'}
      icon="audio"
      onClick={() => openSoundSection(studio)}
    >
      Review audio
    </Button>
  )
}

export const openSoundSection = (studio: VideoStudioCore): void =>
  studio.setState({
    section: 'Brief',
    openSoundClickCount: studio.getState().openSoundClickCount + 1,
  })
