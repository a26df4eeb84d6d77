import { useId, useState } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { FieldGroup } from '../../../kit/ui/index.ts'
import { TimeOfDaySelect } from './TimeOfDaySelect.tsx'
import { formatUsDate, isLocalDateTime, convertUsDateToIso, insertDateSlashes } from './times.ts'
import './times.css'

interface UsDateTimeFieldProps {
  /** What the date and time are for, such as "Start". */
  label: string
  /** Local date and time, such as "2026-03-05T18:00", or an empty string. */
  value: string
  /**
   * Called with the new value, or with the typed text if it isn't a valid date. Check it with
   * `isLocalDateTime` before using it.
   */
  onChange: (value: string) => void
  required?: boolean
  disabled?: boolean | undefined
  error?: string | null | undefined
  className?: string | undefined
}

/** Fields for a date and a time. The date is typed in US format or picked from a calendar. */
export function UsDateTimeField(props: UsDateTimeFieldProps) {
  const { label, value, onChange, required = false, disabled, error, className } = props
  const [input, setInput] = useState(() => getDateTimeInputState(value))
  // Only reset the input if the value was changed elsewhere. The user may be in the middle of
  // typing a date.
  if (value !== input.emittedValue) setInput(getDateTimeInputState(value))
  const date = convertUsDateToIso(input.text)
  const isInvalid = input.text !== '' && date === ''
  const errorId = useId()

  const emitChange = (text: string, time = input.time) => {
    const isoDate = convertUsDateToIso(text)
    const emittedValue = isoDate ? `${isoDate}T${time}` : text
    setInput({ text, time, emittedValue })
    if (emittedValue !== value) onChange(emittedValue)
  }
  return (
    <FieldGroup
      label={label}
      required={required}
      disabled={disabled}
      error={error}
      className={className}
    >
      <div className="qv-us-date-time">
        <span className="qv-us-date">
          <input
            inputMode="numeric"
            autoComplete="off"
            placeholder="MM/DD/YYYY"
            aria-label={`${label} date (MM/DD/YYYY)`}
            aria-invalid={isInvalid || undefined}
            aria-describedby={isInvalid ? errorId : undefined}
            required={required}
            value={input.text}
            onChange={({ target: { value: text } }) =>
              // Only add slashes while the user is adding text, so that they can be deleted.
              emitChange(text.length > input.text.length ? insertDateSlashes(text) : text)
            }
          />
          <span>
            <UiIcon name="calendar" />
            <input
              type="date"
              // Remove this input from the tab order. It's invisible, so text typed into it would
              // change the date unnoticed.
              tabIndex={-1}
              aria-label={`Choose ${label.toLowerCase()} date`}
              value={date}
              onChange={({ target }) => {
                // Ignore incomplete dates, and keep the previous one.
                if (!target.validity.badInput)
                  emitChange(target.value && formatUsDate(target.value))
              }}
            />
          </span>
        </span>
        <TimeOfDaySelect
          label={label}
          value={input.time}
          onChange={(time) => emitChange(input.text, time)}
        />
        {isInvalid && (
          <p id={errorId} className="qv-field-error" data-qv-field-error="">
            Enter a valid date: MM/DD/YYYY.
          </p>
        )}
      </div>
    </FieldGroup>
  )
}

const getDateTimeInputState = (value: string) =>
  isLocalDateTime(value)
    ? { text: formatUsDate(value), time: value.slice(11, 16), emittedValue: value }
    : { text: value, time: '12:00', emittedValue: value }
