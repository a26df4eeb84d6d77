import { memo } from 'react'
import { Field, splitWords, type FieldWords } from './Field.tsx'
import type { OptionValue } from './options.ts'
import { Select, type SelectProps } from './Select.tsx'

function NamedSelect<Value extends OptionValue>(
  props: FieldWords & Omit<SelectProps<Value>, 'required'>,
) {
  const [words, select] = splitWords(props)
  return <Field {...words}>{(control) => <Select {...select} {...control} />}</Field>
}

export const SelectField = memo(NamedSelect) as typeof NamedSelect
