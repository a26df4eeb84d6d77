import { useId } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import { FieldGroup, type FieldGroupProps } from './FieldGroup.tsx'
import { normalizeOptions, type Options, type OptionValue } from './options.ts'
import './segmented-field.css'

interface SegmentedControlFieldProps<Value extends OptionValue> extends Omit<
  FieldGroupProps,
  'children'
> {
  value: Value
  onChange: (value: Value) => void
  options: Options<Value>
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string
}

/**
 * Shows a few short options in a row, of which the user selects one. Use it for a choice that
 * determines what is displayed below.
 */
export function SegmentedControlField<Value extends OptionValue>(
  props: SegmentedControlFieldProps<Value>,
) {
  const { value: chosen, onChange, options, assistantFieldName, className, ...group } = props
  const name = useId()
  return (
    <FieldGroup {...group} className={joinClassNames('qv-segmented', className)}>
      {normalizeOptions(options).map(({ value, label, disabled }) => (
        <label key={value} data-chosen={value === chosen || undefined}>
          <input
            type="radio"
            name={name}
            checked={value === chosen}
            disabled={disabled}
            data-panel-field={assistantFieldName}
            onChange={() => onChange(value)}
          />
          {label}
        </label>
      ))}
    </FieldGroup>
  )
}
