import { useRef, useState, type KeyboardEvent } from 'react'
import { useAction } from '../../data/useAction.ts'
import { UiIcon } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import './edit-in-place.css'

interface EditInPlaceProps {
  /** What the text is, for example "Task title". */
  label: string
  value: string
  onSave: (value: string) => unknown
  /** Stands in the place of an empty text. */
  placeholder?: string
  /** Whether the text may be emptied; otherwise an empty draft is dropped. */
  mayBeEmpty?: boolean
  maxLength?: number
  disabled?: boolean
  /** The name under which the assistant reads the draft. */
  field?: string
  className?: string
}

/** A text that becomes a field when pressed. Enter or leaving saves it, Escape drops the draft. */
export function EditInPlace(props: EditInPlaceProps) {
  const { label, value, onSave, placeholder = 'Add', mayBeEmpty = false, disabled } = props
  const [draft, setDraft] = useState<string | null>(null)
  const { run, busy, error, clearError } = useAction()
  const returnsFocus = useRef(false)

  async function save() {
    const text = draft?.trim() ?? ''
    const isChange = text !== value && (text !== '' || mayBeEmpty)
    if (!isChange) return close()
    if (await run('save', () => onSave(text))) close()
  }

  function close() {
    clearError()
    setDraft(null)
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return
    event.preventDefault()
    returnsFocus.current = true
    if (event.key === 'Enter') void save()
    else if (!busy) close()
  }

  if (draft === null)
    return (
      <button
        type="button"
        ref={(button) => {
          if (returnsFocus.current) button?.focus()
          returnsFocus.current = false
        }}
        className={classes('qv-edit-in-place', props.className)}
        aria-label={`${label}: ${value || placeholder}`}
        title="Edit"
        disabled={disabled}
        onClick={() => setDraft(value)}
      >
        <span data-empty={value === '' || undefined}>{value || placeholder}</span>
        <UiIcon name="edit" />
      </button>
    )
  return (
    <span className={classes('qv-edit-in-place', props.className)}>
      <input
        ref={focusAtOnce}
        aria-label={label}
        aria-invalid={error ? true : undefined}
        value={draft}
        readOnly={busy}
        maxLength={props.maxLength}
        data-panel-field={props.field}
        onChange={(event) => setDraft(event.target.value)}
        onKeyDown={onKeyDown}
        onBlur={() => {
          returnsFocus.current = false
          void save()
        }}
      />
      {error && <small role="alert">{error}</small>}
    </span>
  )
}

const focusAtOnce = (input: HTMLInputElement | null) => input?.select()
