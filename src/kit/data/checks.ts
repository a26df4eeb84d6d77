/** One error message for each invalid field. */
export type FieldErrors<Values> = { readonly [Name in keyof Values]?: string }

/**
 * Checks for the fields of a form. A string marks a required field: it is the error message if the
 * field is empty. A function returns the error message for an invalid value.
 */
export type Checks<Values> = { readonly [Name in keyof Values]?: Check<Values[Name], Values> }

type Check<Value, Values> =
  | string
  | ((value: Value, values: Values) => string | false | null | undefined)

export function checkFields<Values extends object>(
  checks: Checks<Values>,
  values: Values,
): FieldErrors<Values> {
  const errors: { [Name in keyof Values]?: string } = {}
  for (const name of Object.keys(checks) as (keyof Values)[]) {
    const check: Check<Values[typeof name], Values> | undefined = checks[name]
    const value = values[name]
    const message = typeof check === 'string' ? isEmpty(value) && check : check?.(value, values)
    if (message) errors[name] = message
  }
  return errors
}

const isEmpty = (value: unknown): boolean =>
  typeof value === 'string'
    ? value.trim() === ''
    : value === null || value === undefined || (Array.isArray(value) && value.length === 0)
