/*
 * Renders the form for one timeline edit, with the action in the draft deciding which fields
 * appear. The components keep no copy of the draft: they read it with `useTimelineEdit` and write
 * partial changes with `changeTimelineEdit`, which merges them into `timelineEdit.current` and
 * leaves `original` alone. A single upload runner and a single lock reason are created at the top
 * and passed down, so that the fields, the close button and the final review all follow the same
 * state.
 */
import { useActionRunner, type Action } from '../../../kit/data/index.ts'
import {
  HintText,
  Notice,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import type { TimelineDraft, VisualChoice } from '../edits.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeTimelineEdit } from './changeEdits.ts'
import { ShotEditorLayout } from './ShotEditorLayout.tsx'
import { MAX_SHOT_SECONDS } from './shotLength.ts'
import { addsOrReplacesShot, getInsertionPlace, VISUAL_CHOICES } from './timelineRules.ts'
import { useShotEditLockReason, useTimelineEdit } from './useEdits.ts'
import { ShotVisualPicker } from './ShotVisualPicker.tsx'
import { CaptionField, SpokenLineField, NarrationAndCaptionStyleFields } from './CaptionFields.tsx'
import { TimelineEditReview } from './TimelineEditReview.tsx'

interface TimelineEditorProps {
  render: VideoRender
}

/**
 * The form for adding, replacing, removing or moving a shot of a movie. The result is a new
 * version; the original movie isn't changed.
 */
export function TimelineEditor({ render }: TimelineEditorProps) {
  // Selects only the values that the heading and the choice of fields depend on. `beforeOrAfter`
  // isn't stored under that name; `getInsertionPlace` derives it from the whole draft.
  const { action, shot, beforeOrAfter } = useTimelineEdit((edit) => ({
    action: edit.action,
    shot: edit.shot,
    beforeOrAfter: getInsertionPlace(edit),
  }))
  // The runner is created here instead of in the picker that uses it, because a running upload
  // also has to disable the close button and feed the lock reason below.
  const uploadAction = useActionRunner()
  const lockReason = useShotEditLockReason(uploadAction.busy)
  // Null means that the edit can be changed. The fields need only this boolean, while
  // `TimelineEditReview` gets the reason itself.
  const isLocked = lockReason !== null
  return (
    <ShotEditorLayout
      label="Timeline edit"
      title={TITLES[action](shot, beforeOrAfter)}
      note={
        action === 'insert'
          ? `The existing Shot ${shot} stays in the movie. A separate new shot is inserted ${beforeOrAfter} it.`
          : 'Creates a new video version using the other saved shots.'
      }
      isCloseDisabled={uploadAction.busy}
    >
      {action === 'insert' && (
        <Notice>
          <strong>
            New shot · insertion {beforeOrAfter} Shot {shot}
          </strong>
          <p>
            The player above shows an existing clip for context. Choose the new visual below; adding
            it retains the existing shots.
          </p>
        </Notice>
      )}
      {addsOrReplacesShot(action) && (
        <ShotContentFields
          isLocked={isLocked}
          uploadAction={uploadAction}
          isNewShot={action === 'insert'}
        />
      )}
      {action === 'move' && <ShotPositionField render={render} isLocked={isLocked} />}
      {action === 'remove' && (
        <p>
          This removes the shot from a new version and closes the gap. The previous version and
          source file remain available.
        </p>
      )}
      <TimelineEditReview render={render} lockReason={lockReason} />
    </ShotEditorLayout>
  )
}

/**
 * Keyed by the action type, so adding an action fails type checking until it has a title. All
 * entries are called with both arguments, but only `insert` uses the second: shot 3 with "after"
 * gives "Add a new shot after Shot 3".
 */
const TITLES: Record<TimelineDraft['action'], (shot: number, beforeOrAfter: string) => string> = {
  insert: (shot, beforeOrAfter) => `Add a new shot ${beforeOrAfter} Shot ${shot}`,
  remove: (shot) => `Remove shot ${shot}`,
  move: (shot) => `Move shot ${shot}`,
  replace: (shot) => `Replace shot ${shot}`,
}

interface ShotContentFieldsProps {
  isLocked: boolean
  /**
   * Belongs to `TimelineEditor`. Pass the same runner on to the picker; with a separate one, an
   * upload would no longer be reflected in the lock or the close button.
   */
  uploadAction: Action
  /** Whether the shot is added to the movie, instead of replacing another one. */
  isNewShot: boolean
}

/**
 * Shows the fields for a shot that is inserted or used as a replacement. Selecting another kind of
 * visual also sets `visualFile` to null in the same update, because a file chosen for the previous
 * kind may have the wrong type for the next one. Duration, prompt and texts are kept. Clearing the
 * duration stores 0, which the field shows as empty again.
 */
function ShotContentFields({ isLocked, uploadAction, isNewShot }: ShotContentFieldsProps) {
  const studio = useVideoStudio()
  const { visualChoice, seconds } = useTimelineEdit((edit) => ({
    visualChoice: edit.visualChoice,
    seconds: edit.seconds,
  }))
  // These two values are tested independently below: `requiredFileType` shows the file picker and
  // `kind` shows the direction field. A choice that needs a file and also generates footage
  // therefore gets both.
  const { kind, requiredFileType } = VISUAL_CHOICES[visualChoice]
  return (
    <>
      <SelectField<VisualChoice>
        label={isNewShot ? 'Visual for the new shot' : 'Visual to use'}
        value={visualChoice}
        options={VISUAL_CHOICE_OPTIONS}
        disabled={isLocked}
        onChange={(next) => changeTimelineEdit(studio, { visualChoice: next, visualFile: null })}
      />
      <NumberField
        label="Shot duration · seconds"
        className="qv-shot-length"
        min={1}
        max={MAX_SHOT_SECONDS}
        step={1}
        // The edit contains 0 while this field is empty.
        value={seconds || null}
        disabled={isLocked}
        onChange={(next) => changeTimelineEdit(studio, { seconds: next ?? 0 })}
      />
      {requiredFileType && (
        <ShotVisualPicker
          requiredFileType={requiredFileType}
          isLocked={isLocked}
          uploadAction={uploadAction}
        />
      )}
      {kind === 'generated' && (
        <ShotDirectionField isAnimated={visualChoice === 'animate'} isLocked={isLocked} />
      )}
      <CaptionField editor="timelineEdit" label="Caption · optional" disabled={isLocked} />
      <SpokenLineField editor="timelineEdit" label="Spoken line · optional" disabled={isLocked} />
      <Section title="Caption style and narration voice">
        <NarrationAndCaptionStyleFields editor="timelineEdit" disabled={isLocked} />
      </Section>
      <HintText>
        {isNewShot
          ? 'The caption and spoken line apply only to the added shot. Existing visuals remain in the movie.'
          : 'The caption and spoken line apply to this new shot. The previous visual is replaced.'}
      </HintText>
    </>
  )
}

/**
 * Built from the keys of `VISUAL_CHOICES`, so the menu follows their order and a new entry appears
 * without a change here. The cast is needed because `Object.keys` returns plain strings.
 */
const VISUAL_CHOICE_OPTIONS = (Object.keys(VISUAL_CHOICES) as VisualChoice[]).map((value) => ({
  value,
  label: VISUAL_CHOICES[value].label,
}))

/**
 * In characters. It is applied only as the `maxLength` of the text area, so a prompt that other
 * code puts into the draft isn't shortened by it.
 */
const MAX_DIRECTION_LENGTH = 1000

/**
 * Both kinds of direction are stored in the same `prompt`, and `isAnimated` changes only the label
 * and the placeholder. Text that the user has typed therefore survives a switch between animating
 * an image and generating a new scene.
 */
function ShotDirectionField({ isAnimated, isLocked }: { isAnimated: boolean; isLocked: boolean }) {
  const studio = useVideoStudio()
  return (
    <TextAreaField
      label={isAnimated ? 'Animation direction' : 'New scene direction'}
      rows={5}
      maxLength={MAX_DIRECTION_LENGTH}
      placeholder={
        isAnimated
          ? 'Describe the motion, camera, and elements to preserve.'
          : 'Describe the subject, scene, camera, and action.'
      }
      value={useTimelineEdit(({ prompt }) => prompt)}
      disabled={isLocked}
      onChange={(prompt) => changeTimelineEdit(studio, { prompt })}
    />
  )
}

/**
 * Positions count from 1, like the shot numbers shown to the user. Displaying the current position
 * doesn't write it to the draft: `position` stays unset until the user selects an option.
 */
function ShotPositionField({ render, isLocked }: TimelineEditorProps & { isLocked: boolean }) {
  const studio = useVideoStudio()
  // Until the user selects a new position, show the shot's current one.
  const position = useTimelineEdit((edit) => edit.position ?? edit.shot)
  // A movie with 3 shots offers "Shot 1" to "Shot 3". Without a render plan the count is 0 and the
  // list is empty.
  const count = getRenderPlan(render)?.shots.length ?? 0
  return (
    <SelectField
      label="New position"
      value={position}
      options={Array.from({ length: count }, (_, index) => ({
        value: index + 1,
        label: `Shot ${index + 1}`,
      }))}
      disabled={isLocked}
      onChange={(next) => changeTimelineEdit(studio, { position: next })}
    />
  )
}
