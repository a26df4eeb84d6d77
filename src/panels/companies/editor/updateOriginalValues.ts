import { sameJsonContent } from '../../../lib/sameJsonContent.ts'

/**
 * Returns the values that the fields of a form had before the user edited them, to merge the edits
 * with those of colleagues. Unedited fields get their latest saved value. Edited fields keep their
 * original one, because `savedValues` change when the company is reloaded.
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
