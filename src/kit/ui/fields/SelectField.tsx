import { memo } from 'react'
import { Field, splitLabelAndControlProps, type FieldLabelProps } from './Field.tsx'
import type { OptionValue } from './options.ts'
import { Select, type SelectProps } from './Select.tsx'

function LabeledSelect<Value extends OptionValue>(
  props: FieldLabelProps & Omit<SelectProps<Value>, 'required'>,
) {
  const [labelProps, select] = splitLabelAndControlProps(props)
  return <Field {...labelProps}>{(control) => <Select {...select} {...control} />}</Field>
}

export const SelectField = memo(LabeledSelect) as typeof LabeledSelect
