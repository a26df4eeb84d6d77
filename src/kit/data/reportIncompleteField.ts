import { expandAncestors } from '../page/expandAncestors.ts'

/**
 * An incomplete input such as half a date or "1-" has no value, or still the old one, and would be
 * saved like that. Shows the browser's message at the first such field. Returns whether there is
 * one.
 */
export function reportIncompleteField(fields: Iterable<HTMLInputElement>): boolean {
  const incomplete = [...fields].find(isIncomplete)
  if (!incomplete) return false
  expandAncestors(incomplete)
  incomplete.reportValidity()
  return true
}

/**
 * The browser shows no message for disabled, read-only or hidden fields. Only dates can be out of
 * range: Safari accepts years with six digits.
 */
const isIncomplete = (field: HTMLInputElement) =>
  (field.validity.badInput ||
    field.validity.rangeOverflow ||
    field.matches('[data-qv-unfinished]')) &&
  field.willValidate &&
  !field.closest('[hidden]')
