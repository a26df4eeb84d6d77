import type { ComponentProps } from 'react'

export interface SelectOption<Value extends string = string> {
  value: Value
  label: string
  disabled?: boolean
}

export interface SelectProps<Value extends string> extends Omit<
  ComponentProps<'select'>,
  'value' | 'onChange' | 'children'
> {
  value: Value
  onChange: (value: Value) => void
  options: readonly SelectOption<Value>[]
  /** The name under which the assistant reads the value. */
  field?: string | undefined
}

/** A select without words around it; give it an `aria-label`, or use `SelectField`. */
export function Select<Value extends string>(props: SelectProps<Value>) {
  const { onChange, options, field, ...rest } = props
  return (
    <select
      {...rest}
      data-panel-field={field}
      onChange={(event) => onChange(event.target.value as Value)}
    >
      {options.map((option) => (
        <option key={option.value} value={option.value} disabled={option.disabled}>
          {option.label}
        </option>
      ))}
    </select>
  )
}
