/**
 * Like `form.field`, for filters and drafts whose changes apply immediately:
 * `const field = bindFields(query, changeQuery)`, then
 * `<SelectField label="Status" {...field('status')} />`.
 */
export const bindFields =
  <Values extends object>(values: Values, change: (part: Partial<Values>) => unknown) =>
  <Name extends keyof Values & string>(name: Name) => ({
    field: name,
    value: values[name],
    onChange(value: Values[Name]) {
      const part: Partial<Values> = {}
      part[name] = value
      change(part)
    },
  })
