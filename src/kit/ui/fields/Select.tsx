import type { ComponentProps } from 'react'
import { readOptions, type Options, type OptionValue } from './options.ts'

export interface SelectProps<Value extends OptionValue> extends Omit<
  ComponentProps<'select'>,
  'value' | 'onChange' | 'children'
> {
  value: Value
  onChange: (value: Value) => void
  options: Options<Value>
  /** The name under which the assistant reads the value. */
  field?: string | undefined
}

/** A select without words around it; give it an `aria-label`, or use `SelectField`. */
export function Select<Value extends OptionValue>(props: SelectProps<Value>) {
  const { value, onChange, options, field, ...rest } = props
  const choices = readOptions(options)
  const isOffered = choices.some((option) => option.value === value)
  const isText = options.some((option) => typeof option === 'string')
  return (
    <select
      {...rest}
      value={write(value)}
      data-panel-field={field}
      onChange={({ target }) => {
        const chosen = choices.find((option) => write(option.value) === target.value)
        if (chosen) onChange(chosen.value)
      }}
    >
      {/* Else the first one would seem to be chosen. */}
      {!isOffered && (
        <option value={write(value)} hidden>
          {isText && value}
        </option>
      )}
      {choices.map((option) => (
        <option key={write(option.value)} value={write(option.value)} disabled={option.disabled}>
          {option.label}
        </option>
      ))}
    </select>
  )
}

const write = (value: OptionValue) => String(value ?? '')
