/** One error message for each invalid field. */
export type FieldErrors<Values> = { readonly [Name in keyof Values]?: string }

/** A string marks a required field: it is the message shown if the field is empty. */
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
