import { Field, splitWords, type FieldWords } from './Field.tsx'
import { NumberInput, type NumberInputProps } from './NumberInput.tsx'

/**
 * Takes whole numbers; `step={0.01}` takes money and `step="any"` all there are. What was held back
 * comes between `min` and `max` when the field is left, which then shows what holds.
 */
export function NumberField(props: Omit<FieldWords, 'required'> & NumberInputProps) {
  const [words, input] = splitWords(props)
  return (
    <Field {...words}>
      {(control) => <NumberInput {...({ ...input, ...control } as NumberInputProps)} />}
    </Field>
  )
}
