/**
 * Maximum number of characters in a short and in a long text. Some external services reject longer
 * ones.
 */
export const MAX_LINE_LENGTH = 250
export const MAX_TEXT_LENGTH = 12_000

/** Form for a change at an external service, which the user reviews before it runs. */
export interface ActionForm {
  action: string
  /** Heading of the dialog, and label of the button that opens it. */
  label: string
  /**
   * Name of what the form changes: a record, a location such as a channel, or the external service
   * itself.
   */
  target: string
  fields: ActionField[]
  values: Record<string, string>
  /**
   * Additional request arguments that identify the changed record or location. The user can't edit
   * them.
   */
  fixedArguments?: Record<string, unknown>
  /** Name of the date field that is initially set to today. */
  todayField?: string
  /**
   * Converts the values of the form to request arguments. By default, the values are sent
   * unchanged.
   */
  toArguments?: (values: Record<string, string>) => Record<string, unknown>
}

export interface ActionField {
  name: string
  label: string
  /**
   * Type of the input field. Defaults to a single line of text. `fixed` displays the form's `target`,
   * which the user can't change.
   */
  type?: 'area' | 'date' | 'datetime-local' | 'number' | 'fixed'
  /**
   * Options for a select menu, which starts with an empty option. If not set, the field is a text
   * field.
   */
  options?: (values: Record<string, string>) => { value: string; label: string }[]
  /** Label of the select menu's empty option. */
  emptyLabel?: string
  optional?: boolean
  maxLength?: number
  help?: string
  /** Name of a field whose options depend on this one, so it's cleared when this one changes. */
  fieldToClear?: string
}
