import { memo } from 'react'
import { Field, splitLabelAndControlProps, type FieldTexts } from './Field.tsx'
import type { OptionValue } from './options.ts'
import { Select, type SelectProps } from './Select.tsx'

function LabeledSelect<Value extends OptionValue>(
  props: FieldTexts & Omit<SelectProps<Value>, 'required'>,
) {
  const [texts, select] = splitLabelAndControlProps(props)
  return <Field {...texts}>{(control) => <Select {...select} {...control} />}</Field>
}

export const SelectField = memo(LabeledSelect) as typeof LabeledSelect
