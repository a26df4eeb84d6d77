import { CheckboxOrRadio } from './CheckboxOrRadio.tsx'
import { FieldGroup } from './FieldGroup.tsx'
import { normalizeOptions, type OptionValue } from './options.ts'
import type { ChoiceOption, ChoicesProps } from './RadioField.tsx'

interface CheckboxGroupFieldProps<Value extends OptionValue> extends Omit<
  ChoicesProps<Value>,
  'required'
> {
  value: readonly Value[] | null
  /** Called with the values in the order in which they were selected. */
  onChange: (value: Value[]) => void
}

/** Checkboxes for selecting any number of options, such as the days of a week. */
export function CheckboxGroupField<Value extends OptionValue>(
  props: CheckboxGroupFieldProps<Value>,
) {
  const { value, onChange, options, assistantFieldName, ...group } = props
  const chosen = value ?? []
  return (
    <FieldGroup {...group}>
      {normalizeOptions(options).map(({ value: optionValue, ...option }: ChoiceOption<Value>) => (
        <CheckboxOrRadio
          {...option}
          key={optionValue}
          type="checkbox"
          assistantFieldName={
            option.assistantFieldName ??
            (assistantFieldName && `${assistantFieldName}.${option.label}`)
          }
          value={chosen.includes(optionValue)}
          onChange={(isOn) => {
            const others = chosen.filter((other) => other !== optionValue)
            onChange(isOn ? [...others, optionValue] : others)
          }}
        />
      ))}
    </FieldGroup>
  )
}
