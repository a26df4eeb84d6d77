import type { ReactNode } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import { NumberField, SelectField, TextAreaField, TextField } from '../../../kit/ui/index.ts'
import type { ActionField } from './actionForm.ts'

interface ActionFormFieldProps extends ActionField {
  form: Form<Record<string, string>>
  /** Name of what the form changes. Displayed by fields of the type `fixed`. */
  target: string
}

/** A field of the form for an action, such as a menu or a text field. */
export function ActionFormField({
  form,
  target,
  name,
  label,
  type,
  options,
  emptyLabel = 'Choose…',
  optional,
  maxLength,
  help,
  fieldToClear,
}: ActionFormFieldProps): ReactNode {
  const { values, change } = form
  const fieldProps = { label, help, required: !optional }
  const inputProps = {
    ...form.field(name),
    value: values[name] ?? '',
    onChange: (value: string) =>
      change({ [name]: value, ...(fieldToClear && { [fieldToClear]: '' }) }),
  }
  // A field with options is always a menu. `type` only applies to the others.
  if (options)
    return (
      <SelectField
        {...fieldProps}
        {...inputProps}
        options={[{ value: '', label: emptyLabel }, ...options(values)]}
      />
    )
  if (type === 'fixed')
    return (
      <TextField label={label} value={target} readOnly tabIndex={-1} onChange={() => undefined} />
    )
  if (type === 'area')
    return <TextAreaField {...fieldProps} {...inputProps} rows={5} maxLength={maxLength} />
  if (type === 'number')
    return <NumberField isTextValue {...fieldProps} {...inputProps} step="any" />
  return <TextField {...fieldProps} {...inputProps} type={type} maxLength={maxLength} />
}
