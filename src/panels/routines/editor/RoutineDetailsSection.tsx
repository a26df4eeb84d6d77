import { useState } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Button, IconButton, RadioField, TextField } from '../../../kit/ui/index.ts'
import { useRoutineFieldError, useRoutineFormFields } from './routineStoreHooks.ts'
import { EditorSection, AvailableAfterCreation, type SharedEditorProps } from './EditorSection.tsx'

const STATUSES = [
  { value: 'draft', label: 'Draft' },
  { value: 'active', label: 'Active' },
  { value: 'paused', label: 'Paused' },
] as const

/**
 * Name, description and status of a routine. The `assistantFieldName` of each field is agreed with
 * the service, even if it says little, such as "value".
 */
export function RoutineDetailsSection({ routineStore }: SharedEditorProps) {
  const { name, description, status, routine_mode } = useRoutineFormFields(
    routineStore,
    'name',
    'description',
    'status',
    'routine_mode',
  )
  const isNew = useStore(routineStore, ({ id }) => id === null)
  const nameError = useRoutineFieldError(routineStore, 'name')
  const descriptionError = useRoutineFieldError(routineStore, 'description')
  return (
    <EditorSection title="About this routine" initiallyOpen>
      <TextField
        label="Name"
        assistantFieldName="value"
        required
        maxLength={160}
        autoFocus={isNew}
        placeholder="e.g. Morning Stock Watch"
        error={nameError}
        value={name}
        onChange={(text) => routineStore.changeForm({ name: text })}
      />
      {routine_mode === 'compare' ? (
        <AvailableAfterCreation label="What is this routine for?" />
      ) : (
        <>
          <RoutineSlugField routineStore={routineStore} />
          <TextField
            label="What is this routine for?"
            assistantFieldName="value"
            maxLength={500}
            placeholder="A short explanation — helps you remember what this is when you see it in the list"
            error={descriptionError}
            value={description}
            onChange={(text) => routineStore.changeForm({ description: text })}
          />
        </>
      )}
      <RadioField
        label="Status"
        assistantFieldName="s"
        options={STATUSES}
        help={status === 'active' ? undefined : 'Only active routines can run or be tested.'}
        value={status}
        onChange={(next) => routineStore.changeForm({ status: next })}
      />
    </EditorSection>
  )
}

/**
 * Shows the routine's slug. It is generated from the name until the user edits it, and can't be
 * changed once the routine exists.
 */
function RoutineSlugField({ routineStore }: Pick<SharedEditorProps, 'routineStore'>) {
  const { slug } = useRoutineFormFields(routineStore, 'slug')
  const isNew = useStore(routineStore, ({ id }) => id === null)
  const error = useRoutineFieldError(routineStore, 'slug')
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
          onChange={routineStore.setSlug}
        />
        <Button onClick={() => setEditing(false)}>Done</Button>
      </div>
    )
  if (!slug && !routineStore.getState().hasOwnSlug) return null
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
