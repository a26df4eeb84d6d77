import type { ComponentProps } from 'react'
import { hasModifierKey } from '../../../lib/keys.ts'
import type { TimeType } from './typedDate.ts'
import { useTypedDate, type DateValueProps } from './useTypedDate.ts'

type DateInputProps = Omit<ComponentProps<'input'>, 'ref' | 'type' | 'value' | 'onChange'> &
  DateValueProps & {
    /** Name by which the assistant identifies this field when it reads the panel. */
    assistantFieldName?: string | undefined
  }

/**
 * A native date or time field. When the user types a slash or colon, it becomes a text field until
 * it loses the focus, because Chrome and Firefox ignore these characters: they read "1/5/2027" as
 * December 20 and "1:30" as 1:00. Parts that the user hasn't typed, such as the year, are displayed
 * at the end of the field.
 */
export function DateInput({
  type,
  assistantFieldName,
  reportsOnBlur,
  periodStart,
  value,
  onChange,
  ...input
}: DateInputProps) {
  const { nativeValue, typedDate, ...eventHandlers } = useTypedDate({
    type,
    reportsOnBlur,
    periodStart,
    value,
    onChange,
  })
  // The date is null if the typed text is incomplete, and undefined in the native field.
  const isIncomplete = typedDate?.date === null
  return (
    <>
      <input
        autoComplete="off"
        {...input}
        type={typedDate ? 'text' : type}
        // Keeps the text field as narrow as the native one.
        size={13}
        // Tells screen reader users which parts of the date are missing. Sighted users see these
        // parts at the end of the field. React calls this function after each render.
        ref={(control) =>
          control?.setCustomValidity(
            isIncomplete ? `${INCOMPLETE_MESSAGES[type]} ${typedDate.untypedParts}`.trimEnd() : '',
          )
        }
        value={typedDate ? typedDate.text : nativeValue}
        data-panel-field={assistantFieldName}
        aria-invalid={input['aria-invalid'] || typedDate?.wasLeftIncomplete || undefined}
        data-qv-unfinished={isIncomplete || undefined}
        onChange={({ target }) => eventHandlers.handleChange(target.value)}
        onPointerDown={(event) => {
          eventHandlers.handlePointerDown()
          input.onPointerDown?.(event)
        }}
        onFocus={(event) => {
          eventHandlers.handleFocus()
          input.onFocus?.(event)
        }}
        onBlur={(event) => {
          eventHandlers.handleBlur()
          input.onBlur?.(event)
        }}
        onKeyDown={(event) => {
          if (!input.readOnly && !hasModifierKey(event)) eventHandlers.handleKeyDown(event)
          input.onKeyDown?.(event)
        }}
      />
      {typedDate && <output>{typedDate.untypedParts}</output>}
    </>
  )
}

const INCOMPLETE_MESSAGES: Readonly<Record<TimeType, string>> = {
  date: 'Enter a valid date.',
  'datetime-local': 'Enter a valid date, and a time such as 8:30 AM.',
  time: 'Enter a valid time, such as 8:30 AM.',
}
