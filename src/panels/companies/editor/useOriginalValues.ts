import { useEffect, useRef } from 'react'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'

interface OriginalValuesOptions<Values> {
  /** The latest saved values. They change when the company is reloaded. */
  savedValues: Values
  /** The values that the form displays, including unsaved edits. */
  formValues: NoInfer<Values>
  isPaused?: boolean
}

/**
 * Remembers the values that the fields of a form had before the user edited them. They are needed to
 * merge the edits with those of colleagues.
 *
 * For example, the user changes the opening time from 9:00 to 8:00. When the company is reloaded, a
 * colleague has set it to 10:00. Its original value is still 9:00, because the user has edited the
 * field. All other fields get their new saved value.
 */
export function useOriginalValues<Values extends object>({
  savedValues,
  formValues,
  isPaused = false,
}: OriginalValuesOptions<Values>) {
  const originalValues = useRef(savedValues)
  useEffect(() => {
    if (isPaused) return
    const names = Object.keys(savedValues) as (keyof Values)[]
    const values = names.map((name) => {
      const isEdited = !sameJsonContent(formValues[name], savedValues[name])
      return [name, isEdited ? originalValues.current[name] : savedValues[name]]
    })
    originalValues.current = Object.fromEntries(values) as Values
  })
  return {
    getOriginalValues: () => originalValues.current,
    /**
     * Call this after a save with the values that the user has submitted. The user may have kept
     * editing during the save, and these edits are based on the submitted values. The saved ones can
     * contain changes by colleagues that the form didn't show.
     */
    markSubmitted(submittedValues: Values) {
      originalValues.current = submittedValues
    },
  }
}
