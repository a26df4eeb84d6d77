import { NumberField, SelectField, TextField } from '../../../kit/ui/index.ts'
import { convertValueToFactType } from './entryFields.ts'

interface ValueFieldProps {
  type: string
  value: string | boolean
  onChange: (value: string | boolean) => void
  assistantFieldName: string
  error: string | undefined
}

/**
 * Field for the value of a fact about a person. The fact's type determines whether it is a text,
 * number or yes/no field.
 */
export function FactValueField({ type, value, onChange, ...rest }: ValueFieldProps) {
  const displayedValue = convertValueToFactType(type, value)
  if (type === 'boolean')
    return (
      <SelectField
        label="Value"
        required
        {...rest}
        value={displayedValue ? 'yes' : 'no'}
        onChange={(answer) => onChange(answer === 'yes')}
        options={YES_OR_NO}
      />
    )
  const fieldProps = {
    label: 'Value',
    required: true,
    ...rest,
    value: String(displayedValue),
    onChange,
  }
  return type === 'number' ? (
    <NumberField isTextValue step="any" {...fieldProps} />
  ) : (
    <TextField {...fieldProps} />
  )
}

const YES_OR_NO = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No' },
]
