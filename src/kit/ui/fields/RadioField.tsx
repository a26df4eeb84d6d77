import { useId } from 'react'
import { CheckboxOrRadio } from './CheckboxOrRadio.tsx'
import { FieldGroup, type FieldGroupProps } from './FieldGroup.tsx'
import { normalizeOptions, type Options, type OptionValue, type SelectOption } from './options.ts'

export interface ChoiceOption<Value extends OptionValue> extends SelectOption<Value> {
  /** An explanation below the option. */
  help?: string
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string
}

export interface ChoicesProps<Value extends OptionValue> extends Omit<FieldGroupProps, 'children'> {
  options: Options<Value, ChoiceOption<Value>>
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string
}

interface RadioFieldProps<Value extends OptionValue> extends ChoicesProps<Value> {
  value: Value
  onChange: (value: Value) => void
}

/** One of a few options, which are all visible. For many options, use a `SelectField`. */
export function RadioField<Value extends OptionValue>(props: RadioFieldProps<Value>) {
  const { value: chosen, onChange, options, assistantFieldName, ...group } = props
  const name = useId()
  return (
    <FieldGroup {...group}>
      {normalizeOptions(options).map(({ value, ...option }: ChoiceOption<Value>) => (
        <CheckboxOrRadio
          {...option}
          key={value}
          type="radio"
          name={name}
          required={group.required}
          assistantFieldName={option.assistantFieldName ?? assistantFieldName}
          value={value === chosen}
          onChange={() => onChange(value)}
        />
      ))}
    </FieldGroup>
  )
}
