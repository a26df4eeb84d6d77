import type { ComponentProps } from 'react'
import {
  groupOptions,
  isGroup,
  type OptionOrGroup,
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
  options: readonly OptionOrGroup<Value>[]
  /** Whether the selected value can't be changed at the moment, because it is being saved. */
  readOnly?: boolean | undefined
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string | undefined
}

/** A select without a label. Set an `aria-label`, or use `SelectField`. */
export function Select<Value extends OptionValue>(props: SelectProps<Value>) {
  const { value, onChange, options, readOnly, assistantFieldName, ...rest } = props
  const groups = groupOptions(options)
  const allOptions = groups.flatMap((group) => group.options)
  const hasOption = allOptions.some((option) => option.value === value)
  /** Whether values are texts that users understand, and not ids. */
  const areValuesReadable = options.some((option) =>
    isGroup(option) ? option.options.some(isText) : isText(option),
  )
  return (
    <select
      {...rest}
      aria-disabled={readOnly || undefined}
      value={toOptionValue(value)}
      data-panel-field={assistantFieldName}
      onChange={({ target }) => {
        const chosen = allOptions.find((option) => toOptionValue(option.value) === target.value)
        if (chosen) onChange(chosen.value)
      }}
    >
      {/* Adds a hidden option for an unknown value. Otherwise, the first option would seem to be
          selected. */}
      {!hasOption && (
        <option value={toOptionValue(value)} hidden>
          {areValuesReadable && value}
        </option>
      )}
      {groups.map((group) =>
        group.heading === null ? (
          renderOptions(group.options)
        ) : (
          <optgroup key={`group ${group.heading}`} label={group.heading}>
            {renderOptions(group.options)}
          </optgroup>
        ),
      )}
    </select>
  )
}

const isText = (option: unknown) => typeof option === 'string'

const renderOptions = <Value extends OptionValue>(options: readonly SelectOption<Value>[]) =>
  options.map(({ value, label, disabled }) => (
    <option key={toOptionValue(value)} value={toOptionValue(value)} disabled={disabled}>
      {label}
    </option>
  ))

const toOptionValue = (value: OptionValue) => String(value ?? '')
