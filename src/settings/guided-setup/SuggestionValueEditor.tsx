/*
 * Chooses the control for one suggested value by the field's name: plain text for business hours,
 * a select for fields with fixed choices, and otherwise a text field. It holds no state, so edits
 * go to `onChange` and come back as `value`.
 */
import { SelectField, TextAreaField, TextField } from '../../kit/ui/index.ts'
import { formatBusinessHours } from './businessHours.ts'
import {
  isSingleLineField,
  SETUP_FIELD_CHOICES,
  setupFieldLabel,
  setupFieldMaxLength,
  type SetupTarget,
} from './fields.ts'

interface ValueEditorProps {
  name: string
  value: string
  target: SetupTarget
  disabled: boolean
  onChange: (value: string) => void
}

/**
 * In characters. A text area has 2 rows up to and including this length and 4 above it, so it can
 * grow while the user types.
 */
const LONG_TEXT_LENGTH = 160

/** Field for one of the values of a suggestion. Business hours can't be edited here. */
export function SuggestionValueEditor({
  name,
  value,
  target,
  disabled,
  onChange,
}: ValueEditorProps) {
  const label = setupFieldLabel(name)
  const choices = SETUP_FIELD_CHOICES[name]
  if (name === 'business_hours')
    return (
      <p className="qv-guided-current">
        {label}: {formatBusinessHours(value)}
      </p>
    )
  if (choices)
    return (
      <SelectField
        label={label}
        options={[
          { value: '', label: 'Not specified' },
          ...choices.map((choice) => ({ value: choice, label: setupFieldLabel(choice) })),
        ]}
        value={value}
        disabled={disabled}
        onChange={onChange}
      />
    )
  // The limit depends on the target too, and also decides between a single-line field and a text
  // area.
  const maxLength = setupFieldMaxLength(name, target)
  const field = { label, maxLength, value, disabled, onChange }
  return isSingleLineField(name, maxLength) ? (
    <TextField {...field} />
  ) : (
    <TextAreaField {...field} rows={value.length > LONG_TEXT_LENGTH ? 4 : 2} />
  )
}
