/*
 * Shows a yes/no choice for a boolean value and a text or number input for any other type, after
 * passing the value through `valueFor`.
 */
import { SelectField, TextField } from '../../../kit/ui/index.ts'
import { valueFor } from './people.ts'

interface ValueFieldProps {
  type: string
  value: string | boolean
  /**
   * The type admits no numbers, so numeric input is reported as a string. The yes/no choice
   * reports a real boolean.
   */
  onChange: (value: string | boolean) => void
  field: string
  error: string | undefined
}

/** The value of a fact, in the field of its type. */
export function ValueField({ type, value, onChange, ...rest }: ValueFieldProps) {
  const shown = valueFor(type, value)
  if (type === 'boolean')
    return (
      <SelectField
        label="Value"
        required
        {...rest}
        value={shown ? 'yes' : 'no'}
        onChange={(answer) => onChange(answer === 'yes')}
        options={YES_OR_NO}
      />
    )
  // `step="any"` lets the number input accept decimals such as 2.5.
  return (
    <TextField
      label="Value"
      required
      {...rest}
      type={type === 'number' ? 'number' : 'text'}
      step="any"
      value={String(shown)}
      onChange={onChange}
    />
  )
}

const YES_OR_NO = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No' },
]
