import { Button, Hint, Toolbar } from '../../../kit/ui/index.ts'
import { SaveButton } from '../../kit/SaveButton.tsx'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { requestRender } from '../studio/requestRender.ts'
import { saveVideo } from '../studio/saveBrief.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { useGenerateReason, useNeedsSpeech } from './useGenerateReason.ts'

export function SaveBriefButton({ isNext = true }) {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const dirty = useBrief((brief) => brief.dirty)
  return (
    <SaveButton
      tone={dirty && isNext ? 'primary' : 'secondary'}
      icon={dirty ? undefined : 'check'}
      busy={dirty && busy}
      disabled={!dirty}
      onClick={() => void saveVideo(studio)}
    >
      {dirty ? 'Save video brief' : 'Brief saved'}
    </SaveButton>
  )
}

/** Asks for a plan: nothing is made before that is confirmed. Changes are saved with it. */
export function GenerateButton({ isNext = false }) {
  const studio = useVideoStudio()
  const reason = useGenerateReason()
  const { isPreparing, isBrief } = useVideo((state) => ({
    isPreparing: state.preparingSince !== null,
    isBrief: state.section === 'Brief',
  }))
  const dirty = useBrief((brief) => brief.dirty)
  // Beside a plan that waits, confirming is what comes next.
  const leads = isBrief && (isNext || !dirty) && reason === ''
  return (
    <Button
      tone={leads ? 'primary' : 'secondary'}
      busy={isPreparing}
      disabled={reason !== ''}
      onClick={() => void requestRender(studio)}
    >
      {isPreparing ? 'Preparing plan…' : 'Generate video'}
    </Button>
  )
}

/** A short video shows how the brief is understood. */
export function TestBlock() {
  const studio = useVideoStudio()
  const reason = useGenerateReason()
  return (
    <>
      <Toolbar>
        <Button
          disabled={reason !== ''}
          onClick={() => void requestRender(studio, { sample: true })}
        >
          Generate an 8-second test
        </Button>
        <ReviewAudio />
      </Toolbar>
      <Hint>
        {reason ||
          'One generated clip for a Simple test. Your changes are saved before it is planned.'}
      </Hint>
    </>
  )
}

/** Leads to the place where a recording is made, as long as one is missing. */
export function ReviewAudio({ isNext = false }) {
  const studio = useVideoStudio()
  const isNeeded = useNeedsSpeech()
  if (!isNeeded) return null
  return (
    <Button tone={isNext ? 'primary' : 'secondary'} icon="audio" onClick={() => showSound(studio)}>
      Review audio
    </Button>
  )
}

export const showSound = (studio: VideoStudioCore): void =>
  studio.set({ section: 'Brief', soundPresses: studio.getState().soundPresses + 1 })
