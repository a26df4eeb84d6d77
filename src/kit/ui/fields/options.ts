/**
 * The value of an option: a text, the id of a record, or null for an option such as "None of them".
 */
export type OptionValue = string | number | null

export interface SelectOption<Value extends OptionValue = string> {
  value: Value
  label: string
  disabled?: boolean
}

/**
 * If the value of an option is also its label, the option can be a string:
 * `options={['Tools', 'Travel']}`.
 */
export type Options<Value extends OptionValue, Option = SelectOption<Value>> = readonly (
  | Option
  | (Value & string)
)[]

/** Options of a select with their own heading. */
export interface OptionGroup<Value extends OptionValue> {
  label: string
  options: Options<Value>
}

export const isGroup = <Value extends OptionValue>(
  option: Options<Value>[number] | OptionGroup<Value>,
): option is OptionGroup<Value> => typeof option === 'object' && 'options' in option

/** Converts options that are plain texts into objects with a value and a label. */
export const normalizeOptions = <Value extends OptionValue, Option extends SelectOption<Value>>(
  options: Options<Value, Option>,
): (Option | SelectOption<Value>)[] =>
  options.map((option) => (typeof option === 'string' ? { value: option, label: option } : option))
