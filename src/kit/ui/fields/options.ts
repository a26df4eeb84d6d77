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

/** An option of a select, or several with a heading: `{ label: 'Vans', options: ['Small'] }`. */
export type OptionOrGroup<Value extends OptionValue> = Options<Value>[number] | OptionGroup<Value>

interface OptionGroup<Value extends OptionValue> {
  label: string
  options: Options<Value>
}

/**
 * Converts all options to objects, and puts each option that isn't in a group into its own group
 * without a heading.
 */
export const groupOptions = <Value extends OptionValue>(
  options: readonly OptionOrGroup<Value>[],
): { heading: string | null; options: SelectOption<Value>[] }[] =>
  options.map((option) =>
    isGroup(option)
      ? { heading: option.label, options: normalizeOptions(option.options) }
      : { heading: null, options: normalizeOptions([option]) },
  )

export const isGroup = <Value extends OptionValue>(
  option: OptionOrGroup<Value>,
): option is OptionGroup<Value> => typeof option === 'object' && 'options' in option

/** Converts options that are plain texts into objects with a value and a label. */
export const normalizeOptions = <Value extends OptionValue, Option extends SelectOption<Value>>(
  options: Options<Value, Option>,
): (Option | SelectOption<Value>)[] =>
  options.map((option) => (typeof option === 'string' ? { value: option, label: option } : option))
