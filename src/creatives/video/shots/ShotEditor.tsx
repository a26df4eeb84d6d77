import { HintText, NumberField, RadioField, Section, TextAreaField } from '../../../kit/ui/index.ts'
import { useActionRunner, useFocusFirstError } from '../../../kit/data/index.ts'
import { formatCount } from '../../../lib/text.ts'
import type { ShotEdit } from '../edits.ts'
import { formatSecondsWithoutUnit } from '../plannedShots.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import { formatClipSeconds } from './clipTimes.ts'
import { ShotEditorLayout } from './ShotEditorLayout.tsx'
import { ShotPromptStep } from './ShotPromptStep.tsx'
import { ShotReferencesStep } from './ShotReferencesStep.tsx'
import { ShotRemakeStep } from './ShotRemakeStep.tsx'
import { ClipMistakeRangePicker } from './SavedClip.tsx'
import {
  isValidShotLength,
  MAX_SHOT_S,
  getMovieSecondsAfterShotEdit,
  getShotDetails,
  getShotLengthError,
  type ShotDetails,
} from './shotLength.ts'
import { KEEP_FOOTAGE } from './shotReferences.ts'
import { StillPreviewStep } from './StillPreviewStep.tsx'
import { useShotEditLockReason, useShotEdit, useStateUntilMovieEditChanges } from './useEdits.ts'
import { CaptionField, SpokenLineField, NarrationAndCaptionStyleFields } from './CaptionFields.tsx'

interface ShotEditorProps {
  render: VideoRender
  shot: number
}

export interface StepProps {
  shotDetails: ShotDetails
  /** Why the shot can't be edited at the moment, or null if it can. */
  lockReason: string | null
}

/**
 * Checks the length that the user has entered for the shot. Returns false if it isn't possible, and
 * shows the reason at the field.
 */
export type CheckTiming = (options?: { isRegenerated?: boolean }) => boolean

/** Editor for changing one shot of a finished movie. The other shots stay the same. */
export function ShotEditor({ render, shot }: ShotEditorProps) {
  const studio = useVideoStudio()
  const shotDetails = useVideo(({ options }) => getShotDetails(render, shot, options))
  const title = useProject((project) => project.title) || 'Video'
  const hasPendingStill = useVideo(({ still }) => Boolean(still?.requestedAt))
  const isRemade = useShotEdit(({ mode }) => mode === 'regenerate')
  const uploadAction = useActionRunner()
  const lockReason = useShotEditLockReason(uploadAction.busy)
  const [timingError, setTimingError] = useStateUntilMovieEditChanges<string>()
  const errors = useFocusFirstError()
  const step = { shotDetails, lockReason }

  const checkTiming: CheckTiming = (options) => {
    const { shotEdit } = studio.getState()
    const newError = shotEdit && getShotLengthError(shotEdit.current, shotDetails, options)
    setTimingError(newError)
    if (!newError) return true
    errors.rememberSubmittedForm()
    errors.focusAfterRender()
    return false
  }

  return (
    <ShotEditorLayout
      label={`Edit shot ${shot}`}
      title={`Change shot ${shot}`}
      note={`${title} · review this clip, then move to the next shot when ready`}
      isCloseDisabled={uploadAction.busy || hasPendingStill}
    >
      <ShotEditModeField {...step} />
      {shotDetails.isAudioDriven && (
        <HintText>
          Timing and voice use the approved recording. Change them in the Brief and approve a new
          recording; this editor changes the visual or captions.
        </HintText>
      )}
      {shotDetails.canChangeLength && <ShotLengthField {...step} error={timingError} />}
      {isRemade && (
        <>
          <ShotChangeInstructionsField {...step} />
          <MarkMistakeStep {...step} />
          <ShotReferencesStep {...step} render={render} uploadAction={uploadAction} />
        </>
      )}
      <Section
        title={isRemade ? '4 · Captions and voice' : '2 · Edit captions and voice'}
        hint="Optional"
      >
        <CaptionField editor="shotEdit" label="On-screen caption" disabled={lockReason !== null} />
        <SpokenLineField
          editor="shotEdit"
          label="Spoken line"
          disabled={lockReason !== null}
          isRecorded={shotDetails.isAudioDriven}
        />
        <NarrationAndCaptionStyleFields
          editor="shotEdit"
          disabled={lockReason !== null}
          isRecorded={shotDetails.isAudioDriven}
        />
        <HintText>
          A blank on-screen caption adds no text. A spoken line creates audible narration; if it
          cannot be prepared or does not fit, the service stops before generating any footage. These
          layers do not rewrite text baked into footage.
        </HintText>
      </Section>
      {isRemade && (
        <>
          <ShotPromptStep checkTiming={checkTiming} />
          <StillPreviewStep lockReason={lockReason} checkTiming={checkTiming} />
        </>
      )}
      <ShotRemakeStep {...step} render={render} checkTiming={checkTiming} />
    </ShotEditorLayout>
  )
}

function ShotEditModeField({ shotDetails, lockReason }: StepProps) {
  const studio = useVideoStudio()
  const mode = useShotEdit((edit) => edit.mode)
  const remakeOption = {
    value: 'regenerate' as const,
    label: 'Make new footage',
    help: shotDetails.isAudioDriven
      ? 'Fix visual artifacts or change the scene. Uses the same approved audio slice; no separate lip-sync pass runs.'
      : 'Fix visual artifacts or change the scene.',
  }
  const keepOption = {
    value: 'keep_footage' as const,
    label: 'Keep footage, change duration, overlays or voice',
    help: 'This cannot erase text or visual artifacts inside the video pixels.',
  }
  return (
    <>
      <div className="qv-shot-step">
        <h5>1 · Describe the change</h5>
        <HintText>
          Choose whether to remake the footage or update its duration, captions and voice.
        </HintText>
      </div>
      <RadioField<ShotEdit['mode']>
        label="Choose what to change"
        value={mode}
        options={shotDetails.clipId === null ? [keepOption] : [remakeOption, keepOption]}
        disabled={lockReason !== null}
        onChange={(next) =>
          changeEditedShot(studio, next === 'keep_footage' ? KEEP_FOOTAGE : { mode: next })
        }
      />
    </>
  )
}

function ShotLengthField({ shotDetails, lockReason, error }: StepProps & { error: string | null }) {
  const studio = useVideoStudio()
  const { seconds, mode } = useShotEdit((edit) => ({ seconds: edit.seconds, mode: edit.mode }))
  const change = describeShotLengthChange(seconds, shotDetails)
  const footageNote =
    mode === 'keep_footage'
      ? `Uses the first requested seconds of the saved source, up to ${formatSecondsWithoutUnit(shotDetails.footageSeconds)}s, verified before approval.`
      : 'Regenerates the whole shot at this length; the scene and motion may differ. Leave the direction blank to change only its length.'
  return (
    <NumberField
      label="Shot duration · seconds"
      className="qv-shot-length"
      min={1}
      max={MAX_SHOT_S}
      step={1}
      value={seconds || null}
      disabled={lockReason !== null}
      error={error}
      onChange={(next) => changeEditedShot(studio, { seconds: next ?? 0 })}
      help={`${change && `${change}. `}${footageNote} Later shots shift to follow this duration.`}
    />
  )
}

/**
 * Describes how an edit changes the length of a shot and its movie, for example "4s → 6s ·
 * 26-second movie". Empty if the new length is invalid.
 */
export const describeShotLengthChange = (seconds: number, shotDetails: ShotDetails): string =>
  isValidShotLength(seconds)
    ? `${formatSecondsWithoutUnit(shotDetails.seconds)}s → ${seconds}s · ${formatSecondsWithoutUnit(getMovieSecondsAfterShotEdit({ seconds }, shotDetails))}-second movie`
    : ''

const MAX_DIRECTION_LENGTH = 10_000

function ShotChangeInstructionsField({ lockReason }: StepProps) {
  const studio = useVideoStudio()
  const direction = useShotEdit((edit) => edit.direction)
  return (
    <TextAreaField
      label="What should change in this shot?"
      rows={6}
      maxLength={MAX_DIRECTION_LENGTH}
      placeholder="Keep the same room. Give the person two natural hands; remove the extra laptop."
      value={direction}
      disabled={lockReason !== null}
      onChange={(next) => changeEditedShot(studio, { direction: next })}
      help={`${formatCount(direction.length)} / ${formatCount(MAX_DIRECTION_LENGTH)} characters`}
    />
  )
}

function MarkMistakeStep({ shotDetails, lockReason }: StepProps) {
  const studio = useVideoStudio()
  const range = useShotEdit(({ focus_start, focus_end }) => ({ focus_start, focus_end }))
  const { focus_start, focus_end } = range
  return (
    <Section
      title="2 · Mark the mistake in the clip"
      hint={
        focus_start === null
          ? 'Optional'
          : `${focus_start.toFixed(1)}–${formatClipSeconds(focus_end ?? 0)} selected`
      }
      mountOnOpen
    >
      <strong>Find the error in the original clip</strong>
      <HintText>
        Play or scrub the saved source clip. Mark the part with the mistake so Quorvin can focus its
        edit and review. Rendering still replaces the whole shot.
      </HintText>
      {shotDetails.clipId === null ? (
        <HintText>
          The saved source clip is unavailable. You can still describe the change.
        </HintText>
      ) : (
        <ClipMistakeRangePicker
          key={shotDetails.clipId}
          fileId={shotDetails.clipId}
          shot={shotDetails.index}
          sourceSeconds={shotDetails.clipSeconds}
          usedSeconds={shotDetails.seconds}
          disabled={lockReason !== null}
          range={range}
          onRange={(next) => changeEditedShot(studio, next)}
        />
      )}
    </Section>
  )
}
