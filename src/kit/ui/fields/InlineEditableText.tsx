import { useRef, useState } from 'react'
import { useActionRunner } from '../../data/useActionRunner.ts'
import { useUnsavedWorkTracker } from '../../data/useUnsavedWorkTracker.ts'
import { UiIcon } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { InlineEditField } from './InlineEditField.tsx'
import './edit-in-place.css'

interface InlineEditableTextProps {
  /** The accessible name of the text and its field, such as "Task title". */
  label: string
  value: string
  onSave: (value: string) => unknown
  /** Shown if the text is empty. */
  placeholder?: string
  /** What to do with an empty text: discard the change, save it, or keep the field open. */
  whenEmpty?: 'drop' | 'save' | 'stay'
  maxLength?: number
  disabled?: boolean
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string
  className?: string
}

/**
 * A text that becomes a field when it is clicked. Enter saves it, and so does leaving the field.
 * Escape discards the changes.
 */
export function InlineEditableText(props: InlineEditableTextProps) {
  const { label, value, onSave, placeholder = 'Add', whenEmpty = 'drop', disabled } = props
  const [draft, setDraft] = useState<string | null>(null)
  /** The value when editing started. Someone else may have changed it since. */
  const [originalValue, setOriginalValue] = useState(value)
  const isUnchanged = (text: string) => text === value || text === originalValue
  const isEdited = draft !== null && !isUnchanged(draft)
  const { run, busy, error, clearError } = useActionRunner()
  const unsaved = useUnsavedWorkTracker(isEdited && draft, { canLeaveWhileSaving: true })
  /** Whether the button gets the focus when it replaces the field. */
  const shouldFocusButton = useRef(false)

  async function saveChangedText() {
    const text = draft?.trim() ?? ''
    const isDropped = text === '' && whenEmpty === 'drop'
    if (isUnchanged(text) || isDropped) return closeTextEditor()
    if (text === '' && whenEmpty === 'stay') return
    if (await run('save', () => unsaved.trackSave(() => onSave(text)))) closeTextEditor()
  }

  function closeTextEditor() {
    clearError()
    setDraft(null)
  }

  if (draft === null)
    return (
      <button
        type="button"
        ref={(button) => {
          if (shouldFocusButton.current) button?.focus()
          shouldFocusButton.current = false
        }}
        className={joinClassNames('qv-edit-in-place', props.className)}
        aria-label={`${label}: ${value || placeholder}`}
        title="Edit"
        disabled={disabled}
        onClick={() => {
          setDraft(value)
          setOriginalValue(value)
        }}
      >
        <span data-empty={value === '' || undefined}>{value || placeholder}</span>
        <UiIcon name="edit" />
      </button>
    )
  return (
    <InlineEditField
      label={label}
      value={draft}
      onChange={setDraft}
      onSave={() => {
        shouldFocusButton.current = true
        void saveChangedText()
      }}
      onCancel={() => {
        shouldFocusButton.current = true
        closeTextEditor()
      }}
      onLeave={() => {
        shouldFocusButton.current = false
        void saveChangedText()
      }}
      busy={busy}
      error={error}
      maxLength={props.maxLength}
      assistantFieldName={props.assistantFieldName}
      className={props.className}
    />
  )
}
