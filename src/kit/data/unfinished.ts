import { unfoldAround } from '../page/unfoldAround.ts'

/**
 * Half a date and "1-" read as empty, or as what stood there before, and would be saved so. The browser
 * says at the field what it lacks.
 */
export function showUnfinished(fields: Iterable<HTMLInputElement>): boolean {
  const unfinished = [...fields].find(isUnfinished)
  if (!unfinished) return false
  unfoldAround(unfinished)
  unfinished.reportValidity()
  return true
}

/**
 * Of a field that rests or is out of sight, the browser would say nothing. Beyond their range are dates
 * alone: Safari lets people type years of six digits.
 */
const isUnfinished = (field: HTMLInputElement) =>
  (field.validity.badInput ||
    field.validity.rangeOverflow ||
    field.matches('[data-qv-unfinished]')) &&
  field.willValidate &&
  !field.closest('[hidden]')
