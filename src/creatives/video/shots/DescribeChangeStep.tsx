/*
 * Renders the opening fields of the shot editor and keeps no local copy of what they hold. Each
 * field reads its part of the edit through useShotEdit and writes through changeEditedShot, so
 * choosing a mode in the radio field decides which fields the parent shows next. The length field
 * appears only for shots whose length can change, and the direction field only while new footage
 * is to be made. A lockReason other than null disables all of these fields, while lengthError is
 * worked out by the caller and only displayed here.
 */
import { HintText, NumberField, RadioField, TextAreaField } from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import type { ShotEdit } from '../edits.ts'
import { formatSecondsWithoutUnit } from '../plannedShots.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import type { ShotStepProps } from './ShotEditor.tsx'
import { describeShotLengthChange, MAX_SHOT_SECONDS } from './shotLength.ts'
import { KEEP_FOOTAGE_CHANGES } from './shotReferences.ts'
import { useShotEdit } from './useEdits.ts'

interface DescribeChangeStepProps extends ShotStepProps {
  /**
   * Message for the length field, or null for none. It is not shown for a shot whose length cannot
   * change, because the field is left out.
   */
  lengthError: string | null
}

/**
 * The first step of the shot editor: whether to generate new footage, the length of the shot, and
 * what should change.
 */
export function DescribeChangeStep({ lengthError, ...stepProps }: DescribeChangeStepProps) {
  const { shotDetails } = stepProps
  const isRegenerated = useShotEdit(({ mode }) => mode === 'regenerate')
  return (
    <>
      <ShotEditModeField {...stepProps} />
      {shotDetails.isAudioDriven && (
        <HintText>
          Timing and voice use the approved recording. Change them in the Brief and approve a new
          recording; this editor changes the visual or captions.
        </HintText>
      )}
      {shotDetails.canChangeLength && <ShotLengthField {...stepProps} error={lengthError} />}
      {isRegenerated && <ShotDirectionField {...stepProps} />}
    </>
  )
}

function ShotEditModeField({ shotDetails, lockReason }: ShotStepProps) {
  const studio = useVideoStudio()
  const mode = useShotEdit((edit) => edit.mode)
  const regenerateOption = {
    value: 'regenerate' as const,
    label: 'Make new footage',
    help: shotDetails.isAudioDriven
      ? 'Fix visual artifacts or change the scene. Uses the same approved audio slice; no separate lip-sync pass runs.'
      : 'Fix visual artifacts or change the scene.',
  }
  const keepFootageOption = {
    value: 'keep_footage' as const,
    label: 'Keep footage, change duration, overlays or voice',
    help: 'This cannot erase text or visual artifacts inside the video pixels.',
  }
  // Switching to keep_footage applies the whole KEEP_FOOTAGE_CHANGES set, while switching to
  // regenerate changes only the mode. A shot whose clipId is null gets the keep-footage option
  // alone.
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
        options={
          shotDetails.clipId === null ? [keepFootageOption] : [regenerateOption, keepFootageOption]
        }
        disabled={lockReason !== null}
        onChange={(next) =>
          changeEditedShot(studio, next === 'keep_footage' ? KEEP_FOOTAGE_CHANGES : { mode: next })
        }
      />
    </>
  )
}

function ShotLengthField({
  shotDetails,
  lockReason,
  error,
}: ShotStepProps & { error: string | null }) {
  const studio = useVideoStudio()
  const { seconds, mode } = useShotEdit((edit) => ({ seconds: edit.seconds, mode: edit.mode }))
  const change = describeShotLengthChange(seconds, shotDetails)
  // The same number has a different effect in each mode. With kept footage it cuts the saved
  // source from its beginning, so footageSeconds is quoted as the upper bound; otherwise the whole
  // shot is made again at that length.
  const footageNote =
    mode === 'keep_footage'
      ? `Uses the first requested seconds of the saved source, up to ${formatSecondsWithoutUnit(shotDetails.footageSeconds)}s, verified before approval.`
      : 'Regenerates the whole shot at this length; the scene and motion may differ. Leave the direction blank to change only its length.'
  // Clearing the field reports null, which is stored as 0 and turned back into null for display,
  // so the box stays empty instead of showing 0. Code that reads seconds from the edit must
  // therefore expect 0, although the field's own minimum is 1.
  return (
    <NumberField
      label="Shot duration · seconds"
      className="qv-shot-length"
      min={1}
      max={MAX_SHOT_SECONDS}
      step={1}
      // The edit contains 0 while this field is empty.
      value={seconds || null}
      disabled={lockReason !== null}
      error={error}
      onChange={(next) => changeEditedShot(studio, { seconds: next ?? 0 })}
      help={`${change && `${change}. `}${footageNote} Later shots shift to follow this duration.`}
    />
  )
}

/**
 * Shared by the field's limit and the counter under it, so the two stay in step. The counter uses
 * direction.length, which counts UTF-16 code units, so many emoji count as two or more.
 */
const MAX_DIRECTION_LENGTH = 10_000

function ShotDirectionField({ lockReason }: ShotStepProps) {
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
