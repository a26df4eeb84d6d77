/*
 * Renders the time, record mode, value and unit of a log entry as fields of the editor's form. The
 * selected mode determines how the value field is presented: its label, on-screen keyboard and
 * help text. Nothing is validated or saved here; the input goes into the draft that the whole
 * editor shares.
 */
import type { Form } from '../../../kit/data/index.ts'
import { FieldGrid, HelpTrigger, SelectField, TextField } from '../../../kit/ui/index.ts'
import type { EntryDraft } from './entryDraft.ts'

/** Fields of a log entry: a measurement, or an amount to add or subtract. */
export function LogEntryFields({ form }: { form: Form<EntryDraft> }) {
  // Any mode other than "measurement" gets the wording for amounts, so adding and subtracting look
  // the same.
  const isMeasured = form.values.log_mode === 'measurement'
  /** Removes the field's name for the assistant, so that the field isn't described to it. */
  const getFieldProps = <Name extends keyof EntryDraft>(name: Name) => ({
    ...form.field(name),
    assistantFieldName: undefined,
  })
  // A measurement can be text such as 120/80, so it gets the full keyboard, while an amount gets
  // the decimal one. This is just a hint to the device and doesn't restrict what can be typed.
  return (
    <FieldGrid columns={2} className="qv-log-fields">
      <TextField
        label="Date and time"
        type="datetime-local"
        aria-label="Entry date and time"
        {...getFieldProps('log_at')}
      />
      <SelectField
        label="Record"
        aria-label="Record type"
        options={MODES}
        {...getFieldProps('log_mode')}
      />
      <TextField
        label={isMeasured ? 'Value (optional)' : 'Amount'}
        aria-label="Log value"
        inputMode={isMeasured ? 'text' : 'decimal'}
        {...getFieldProps('log_value')}
        beside={
          <HelpTrigger title="How to use Value or Amount">
            {isMeasured ? MEASUREMENT_HELP : AMOUNT_HELP}
          </HelpTrigger>
        }
      />
      <TextField
        label="Unit (optional)"
        aria-label="Log unit"
        {...getFieldProps('log_unit')}
        beside={
          <HelpTrigger title="How to use Unit">
            Name what the value measures: for example, mmHg for a blood-pressure reading, minutes
            for time, or items for a count. Enter the value separately: Value 30, Unit minutes. Use
            the same spelling for entries you want totaled together; units are not converted. Leave
            this blank when no unit applies.
          </HelpTrigger>
        }
      />
    </FieldGrid>
  )
}

/**
 * The value "measurement" must match the comparison in LogEntryFields, or measurements would be
 * labeled as amounts.
 */
const MODES = [
  { value: 'measurement', label: 'Measurement or observation' },
  { value: 'add', label: 'Add an amount' },
  { value: 'subtract', label: 'Subtract an amount' },
] as const

const MEASUREMENT_HELP =
  'Enter the reading or observation you want to record, such as 120/80 or 30. Put its unit in the next field. For a text-only entry, leave Value and Unit blank and use the Entry box above. Measurements and observations are not added to totals.'

/**
 * Shown for both adding and subtracting. The mode carries the direction, so an amount of 3 is
 * entered as 3 in either case.
 */
const AMOUNT_HELP =
  'Enter a number of zero or more, such as 3. Add increases the log total; Subtract decreases it. Enter a positive amount for either choice—do not use a minus sign. Only entries with the same unit are totaled together.'
