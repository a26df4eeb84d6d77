import { sameJsonContent } from '../../../lib/sameJsonContent.ts'

/**
 * Returns the values that the fields of a form had before the user edited them. For unedited
 * fields, these are the saved values. They are needed to merge the edits with those of colleagues.
 * `savedValues` can't be used for this, because they change when the company is reloaded.
 */
export const updateOriginalValues = <Values extends object>(
  originalValues: Values,
  formValues: Values,
  savedValues: Values,
): Values => {
  const names = Object.keys(originalValues) as (keyof Values)[]
  const values = names.map((name) => {
    const isEdited = !sameJsonContent(formValues[name], savedValues[name])
    return [name, isEdited ? originalValues[name] : savedValues[name]]
  })
  return Object.fromEntries(values) as Values
}
