import type { ComponentProps } from 'react'
import {
  isGroup,
  normalizeOptions,
  type OptionGroup,
  type Options,
  type OptionValue,
  type SelectOption,
} from './options.ts'

export interface SelectProps<Value extends OptionValue> extends Omit<
  ComponentProps<'select'>,
  'value' | 'onChange' | 'children'
> {
  value: Value
  onChange: (value: Value) => void
  /** Options can be in groups: `{ label: 'Vans', options: ['Small', 'Large'] }`. */
  options: readonly (Options<Value>[number] | OptionGroup<Value>)[]
  /** Whether the selected value can't be changed at the moment, because it is being saved. */
  readOnly?: boolean | undefined
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string | undefined
}

/** A select without a label. Set an `aria-label`, or use `SelectField`. */
export function Select<Value extends OptionValue>(props: SelectProps<Value>) {
  const { value, onChange, options, readOnly, assistantFieldName, ...rest } = props
  const flatOptions = options.flatMap((option) => (isGroup(option) ? option.options : [option]))
  const choices = normalizeOptions<Value, SelectOption<Value>>(flatOptions)
  const hasOption = choices.some((option) => option.value === value)
  const isText = flatOptions.some((option) => typeof option === 'string')
  return (
    <select
      {...rest}
      aria-disabled={readOnly || undefined}
      value={toOptionValue(value)}
      data-panel-field={assistantFieldName}
      onChange={({ target }) => {
        const chosen = choices.find((option) => toOptionValue(option.value) === target.value)
        if (chosen) onChange(chosen.value)
      }}
    >
      {/* Adds a hidden option for an unknown value. Otherwise, the first option would seem to be
          selected. An id isn't displayed, because it means nothing to users. */}
      {!hasOption && (
        <option value={toOptionValue(value)} hidden>
          {isText && value}
        </option>
      )}
      {options.map((option) =>
        isGroup(option) ? (
          <optgroup key={`group ${option.label}`} label={option.label}>
            {renderOptions(option.options)}
          </optgroup>
        ) : (
          renderOptions([option])
        ),
      )}
    </select>
  )
}

const renderOptions = <Value extends OptionValue>(options: Options<Value>) =>
  normalizeOptions<Value, SelectOption<Value>>(options).map(({ value, label, disabled }) => (
    <option key={toOptionValue(value)} value={toOptionValue(value)} disabled={disabled}>
      {label}
    </option>
  ))

const toOptionValue = (value: OptionValue) => String(value ?? '')
