/**
 * Connects input fields to filters or drafts whose changes apply immediately, like `form.field`
 * does for forms: `const field = bindFields(query, changeQuery)`, then
 * `<SelectField label="Status" {...field('status')} />`.
 */
export const bindFields =
  <Values extends object>(values: Values, change: (part: Partial<Values>) => unknown) =>
  <Name extends keyof Values & string>(name: Name) => ({
    assistantFieldName: name,
    value: values[name],
    onChange(value: Values[Name]) {
      const part: Partial<Values> = {}
      part[name] = value
      change(part)
    },
  })
