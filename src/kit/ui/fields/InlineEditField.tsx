import type { KeyboardEvent } from 'react'
import { joinLinesWithSpaces } from '../../../lib/text.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { useRunBeforeClick } from '../../page/clickTiming.ts'
import { useTruncationNotice } from './useTruncationNotice.tsx'
import './edit-in-place.css'

export interface InlineEditFieldProps {
  /** The accessible name of the field, such as "Task title". */
  label: string
  value: string
  onChange: (value: string) => void
  /** Called when Enter is pressed. */
  onSave: () => void
  /** Called when the field loses the focus. */
  onLeave: () => void
  /**
   * Called when the user presses Escape in the field. The key doesn't close anything else, such as
   * a dialog that contains the field.
   */
  onCancel: () => void
  busy?: boolean | undefined
  /** Why saving failed. The input is kept. */
  error?: string | null | undefined
  placeholder?: string | undefined
  maxLength?: number | undefined
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string | undefined
  className?: string | undefined
}

/** The field that replaces a text while it is being edited. `InlineEditableText` contains both. */
export function InlineEditField(props: InlineEditFieldProps) {
  const {
    label,
    busy = false,
    error,
    placeholder,
    maxLength,
    assistantFieldName,
    className,
  } = props
  const value = joinLinesWithSpaces(props.value)
  const runBeforeClick = useRunBeforeClick()
  const truncation = useTruncationNotice(value)

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== 'Escape') return
    event.preventDefault()
    if (event.key === 'Enter') props.onSave()
    else if (!busy) props.onCancel()
  }

  return (
    <span className={joinClassNames('qv-edit-in-place', className)}>
      <input
        ref={selectTextOnMount}
        aria-label={label}
        aria-invalid={error ? true : undefined}
        value={value}
        readOnly={busy}
        placeholder={placeholder}
        maxLength={maxLength}
        data-panel-field={assistantFieldName}
        {...truncation.bindInput(props.onChange)}
        onKeyDown={handleKeyDown}
        // If a click has moved the focus, start saving before the click can close the panel.
        onBlur={() => runBeforeClick(props.onLeave)}
      />
      {error ? (
        <small role="alert">{error}</small>
      ) : (
        truncation.note && <small>{truncation.note}</small>
      )}
    </span>
  )
}

const selectTextOnMount = (input: HTMLInputElement | null) => input?.select()
