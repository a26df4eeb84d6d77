/**
 * What `form.field` is to a form, for filters and drafts that hold at once:
 * `const field = bindFields(query, ask)`, then `<SelectField label="Status" {...field('status')} />`.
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
