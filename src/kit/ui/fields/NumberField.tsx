import { Field, splitLabelAndControlProps, type FieldLabelProps } from './Field.tsx'
import { NumberInput } from './NumberInput.tsx'
import type { NumberInputProps } from './numberInputProps.ts'

/**
 * A field for numbers. By default, only whole numbers are allowed. Use `step={0.01}` for money and
 * `step="any"` for all numbers. With `reportsOnBlur`, `checksRangeOnBlur` or `valueIfEmpty`, a
 * number that is out of range is corrected when the field loses the focus.
 */
export function NumberField(props: Omit<FieldLabelProps, 'required'> & NumberInputProps) {
  const [labelProps, input] = splitLabelAndControlProps(props)
  return (
    <Field {...labelProps}>
      {/* TypeScript doesn't know which variant of the props this is after they were merged. */}
      {(control) => <NumberInput {...({ ...input, ...control } as NumberInputProps)} />}
    </Field>
  )
}
