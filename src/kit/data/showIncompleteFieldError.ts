import { expandAncestorDetails } from '../page/expandAncestorDetails.ts'

/**
 * Shows the browser's message at the first field with an incomplete input, such as half a date or
 * "1-", and returns whether there is one. The value of such a field is empty or outdated, so it
 * must not be saved.
 */
export function showIncompleteFieldError(fields: Iterable<HTMLInputElement>): boolean {
  const incomplete = [...fields].find(isFieldInvalidOrIncomplete)
  if (!incomplete) return false
  expandAncestorDetails(incomplete)
  incomplete.reportValidity()
  return true
}

/**
 * Returns whether a field has incomplete or invalid input, and the browser can show a message for
 * it, which isn't possible for disabled, read-only or hidden fields. Dates out of range count as
 * well, because Safari accepts years with six digits.
 */
const isFieldInvalidOrIncomplete = (field: HTMLInputElement) =>
  (field.validity.badInput ||
    field.validity.rangeOverflow ||
    field.matches('[data-qv-unfinished]')) &&
  field.willValidate &&
  !field.closest('[hidden]')
