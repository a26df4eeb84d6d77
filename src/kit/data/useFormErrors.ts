import { useState } from 'react'
import { getFieldErrorMessages } from '../../lib/http.ts'
import { omitFields, pickFields } from './changedFields.ts'
import { checkFields, type Checks, type FieldErrors } from './checks.ts'

/** Holds the error messages of the fields of a form, from its own checks and from the service. */
export function useFormErrors<Values extends object>(checks: Checks<Values>, values: Values) {
  /**
   * Errors of single fields, if the service has rejected the last save because of them. A field is
   * removed when the user changes it, so the object is empty once all of them are corrected.
   */
  const [serviceErrors, setServiceErrors] = useState<FieldErrors<Values> | null>(null)
  /** Fields whose checks have failed. From then on they are checked on every keystroke. */
  const [failedFieldNames, setFailedFieldNames] = useState<readonly string[]>([])
  /** Whether the form displays the first error itself, because no field on the screen does. */
  const [showsFirstErrorInForm, setShowsFirstErrorInForm] = useState(false)

  const checkErrors = pickFields(checkFields(checks, values), failedFieldNames)
  const byField: FieldErrors<Values> = { ...serviceErrors, ...checkErrors }

  return {
    byField,
    /** Returns the message for the whole form. `saveError` says why the last save failed. */
    getFormMessage(saveError: string | null): string | null {
      const areServiceErrorsCorrected =
        serviceErrors !== null && Object.keys(serviceErrors).length === 0
      if (saveError !== null && !areServiceErrorsCorrected) return saveError
      return showsFirstErrorInForm ? (Object.values<string | undefined>(byField)[0] ?? null) : null
    },
    clear() {
      // Don't replace an object by null, which would show the error of the last save again.
      setServiceErrors((current) => current && {})
      setFailedFieldNames([])
      setShowsFirstErrorInForm(false)
    },
    /** Call this when the user changes fields, because the service's errors are then outdated. */
    clearServiceErrors: (fieldNames: readonly string[]) =>
      setServiceErrors((current) => current && omitFields(current, fieldNames)),
    /** Runs all checks and shows their errors. Returns whether there are any. */
    showFailedChecks(): boolean {
      const names = Object.keys(checkFields(checks, values))
      if (names.length > 0) setFailedFieldNames(names)
      return names.length > 0
    },
    /** Shows the errors of single fields in a failed request. Returns whether there are any. */
    showServiceErrors(failure: unknown): boolean {
      const errors = getFieldErrorMessages(failure) as FieldErrors<Values>
      const hasFieldErrors = Object.keys(errors).length > 0
      setServiceErrors(hasFieldErrors ? errors : null)
      return hasFieldErrors
    },
    /** Call this if no field on the screen displays an error. */
    showFirstErrorInForm: () => setShowsFirstErrorInForm(true),
  }
}
