import { Field, splitWords, type FieldWords } from './Field.tsx'
import type { OptionValue } from './options.ts'
import { Select, type SelectProps } from './Select.tsx'

export function SelectField<Value extends OptionValue>(
  props: FieldWords & Omit<SelectProps<Value>, 'required'>,
) {
  const [words, select] = splitWords(props)
  return <Field {...words}>{(control) => <Select {...select} {...control} />}</Field>
}
