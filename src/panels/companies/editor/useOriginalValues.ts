import { useEffect, type RefObject } from 'react'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'

interface OriginalValuesUpdateOptions<Values> {
  formValues: Values
  savedValues: Values
  isPaused?: boolean
}

/**
 * Updates `originalValuesRef` after each render. It contains the values that the fields of a form
 * had before the user edited them, which are needed to merge the edits with those of colleagues.
 *
 * When the company is reloaded, its saved values can change. Fields without edits then get their
 * new saved value, but edited fields keep their original one.
 */
export function useOriginalValuesUpdate<Values extends object>(
  originalValuesRef: RefObject<Values>,
  { formValues, savedValues, isPaused = false }: OriginalValuesUpdateOptions<NoInfer<Values>>,
): void {
  useEffect(() => {
    if (isPaused) return
    const names = Object.keys(originalValuesRef.current) as (keyof Values)[]
    const values = names.map((name) => {
      const isEdited = !sameJsonContent(formValues[name], savedValues[name])
      return [name, isEdited ? originalValuesRef.current[name] : savedValues[name]]
    })
    originalValuesRef.current = Object.fromEntries(values) as Values
  })
}
