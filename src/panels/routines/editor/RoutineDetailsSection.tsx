import { useState } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import {
  Button,
  IconButton,
  RadioField,
  SegmentedControlField,
  TextField,
} from '../../../kit/ui/index.ts'
import { useRoutineFieldError, useFields } from './useEditedRoutine.ts'
import { EditorSection, AvailableAfterCreation, type EditorPartProps } from './EditorSection.tsx'
import type { RoutineEditForm } from './form.ts'

const STATUSES = [
  { value: 'draft', label: 'Draft' },
  { value: 'active', label: 'Active' },
  { value: 'paused', label: 'Paused' },
] as const

export function RoutineDetailsSection({ edited }: EditorPartProps) {
  const { name, description, status, routine_mode } = useFields(
    edited,
    'name',
    'description',
    'status',
    'routine_mode',
  )
  const isComparing = routine_mode === 'compare'
  const isNew = useStore(edited, ({ id }) => id === null)
  const descriptionError = useRoutineFieldError(edited, 'description')
  return (
    <EditorSection title="About this routine" initiallyOpen>
      <TextField
        label="Name"
        assistantFieldName="value"
        required
        maxLength={160}
        autoFocus={isNew}
        placeholder="e.g. Morning Stock Watch"
        error={useRoutineFieldError(edited, 'name')}
        value={name}
        onChange={(text) => edited.change({ name: text })}
      />
      {!isComparing && <RoutineSlugField edited={edited} />}
      {isComparing ? (
        <AvailableAfterCreation label="What is this routine for?" />
      ) : (
        <TextField
          label="What is this routine for?"
          assistantFieldName="value"
          maxLength={500}
          placeholder="A short explanation — helps you remember what this is when you see it in the list"
          error={descriptionError}
          value={description}
          onChange={(text) => edited.change({ description: text })}
        />
      )}
      <RadioField
        label="Status"
        assistantFieldName="s"
        options={STATUSES}
        help={status === 'active' ? undefined : 'Only active routines can run or be tested.'}
        value={status}
        onChange={(next) => edited.change({ status: next })}
      />
    </EditorSection>
  )
}

/**
 * Shows the routine's slug. It is generated from the name until the user edits it, and can't be
 * changed once the routine exists.
 */
function RoutineSlugField({ edited }: Pick<EditorPartProps, 'edited'>) {
  const { slug } = useFields(edited, 'slug')
  const isNew = useStore(edited, ({ id }) => id === null)
  const error = useRoutineFieldError(edited, 'slug')
  const [isEditing, setEditing] = useState(false)
  // If there is an error in the slug, show its input field. Keep it open, because the error
  // disappears as soon as the user types.
  if (error && !isEditing) setEditing(true)
  if (isNew && isEditing)
    return (
      <div className="qv-routine-id-field">
        <TextField
          label="Internal ID"
          assistantFieldName="value"
          maxLength={80}
          error={error}
          help="Lowercase letters, numbers, hyphens and underscores only. Used internally to track this routine's memory and logs — you'll rarely need to touch it."
          value={slug}
          onChange={edited.setSlug}
        />
        <Button onClick={() => setEditing(false)}>Done</Button>
      </div>
    )
  if (!slug && !edited.getState().hasOwnSlug) return null
  return (
    <p className="qv-routine-id">
      <span>
        {!isNew && <UiIcon name="lock" className="qv-text-icon" />} Internal ID: <code>{slug}</code>
        {!isNew && ' — locked after creation'}
      </span>
      {isNew && (
        <IconButton icon="edit" label="Edit internal ID" onClick={() => setEditing(true)} />
      )}
    </p>
  )
}

const AUDIENCES = [
  {
    value: 'admins_only',
    label: 'Admins only',
    assistantFieldName: "form.team_audience === 'admins_only'",
  },
  {
    value: 'staff_and_admins',
    label: 'Everyone except clients',
    assistantFieldName: "form.team_audience === 'staff_and_admins'",
  },
] as const

/** Lets admins choose whether a routine is personal or for the team. */
export function RoutineAudienceSection({ edited }: EditorPartProps) {
  const { visibility, team_audience, routine_mode } = useFields(
    edited,
    'visibility',
    'team_audience',
    'routine_mode',
  )
  if (routine_mode === 'compare')
    return (
      <EditorSection title="Who is this for?">
        <AvailableAfterCreation label="Who is this for?" hideLabel />
      </EditorSection>
    )
  return (
    <EditorSection title="Who is this for?">
      <SegmentedControlField
        label="Who is this for?"
        hideLabel
        options={[
          { value: 'personal', label: 'Just me' },
          { value: 'team', label: 'My team' },
        ]}
        value={visibility}
        onChange={(next) =>
          edited.change({
            visibility: next === 'team' ? 'team' : 'personal',
            team_audience: next === 'team' ? (team_audience ?? 'admins_only') : null,
          })
        }
      />
      {visibility === 'team' && (
        <RadioField
          label="Who on the team?"
          options={AUDIENCES}
          help="This routine will run on the schedule you set below. Outputs will be sent to the people in the group you choose — they'll see it in their own QV chat, their notes, or however you decide."
          value={team_audience ?? 'admins_only'}
          onChange={(next) => edited.change({ team_audience: next })}
        />
      )}
    </EditorSection>
  )
}

const MODES = [
  { value: 'auto', label: 'Auto' },
  { value: 'single', label: 'Single' },
  { value: 'multi', label: 'Multi-step' },
  { value: 'compare', label: 'Compare documents' },
] as const

const SHAPES = { single: 'single', multi: 'multi', compare: 'multi' } as const

/**
 * Returns whether a routine has one step or several after the user has changed its type. With the
 * type "Auto", a routine that already has steps stays as it is.
 */
function getShapeForRoutineType(
  type: RoutineEditForm['routine_mode'],
  { shape, steps }: RoutineEditForm,
) {
  if (type !== 'auto') return SHAPES[type]
  return steps.length > 0 ? shape : 'single'
}

const getRoutineTypeDescriptions = (personaName: string) => ({
  auto: `Let ${personaName} decide whether your task is best done by one routine, or several specialist routines working in parallel.`,
  single: 'One routine does the work end-to-end. Best for focused tasks.',
  multi:
    'A parent routine spawns several specialist sub-routines that run in parallel, then combines their outputs. Best for complex, multi-source tasks.',
  compare: `Pick two or more documents, mark one as the target and the rest as references. ${personaName} builds a routine that reviews each document, then compares the target against the references and produces a conformance report. Best for submittal vs. spec, spec vs. drawing, or any document conformance check.`,
})

/** Lets the user choose the type of a new routine. */
export function RoutineTypeSection({ edited, personaName }: EditorPartProps) {
  const { routine_mode } = useFields(edited, 'routine_mode')
  return (
    <EditorSection title="Routine type">
      <SegmentedControlField
        label="Routine type"
        hideLabel
        options={MODES}
        help={getRoutineTypeDescriptions(personaName)[routine_mode]}
        value={routine_mode}
        onChange={(mode) =>
          edited.update((form) => ({
            routine_mode: mode,
            shape: getShapeForRoutineType(mode, form),
          }))
        }
      />
    </EditorSection>
  )
}
