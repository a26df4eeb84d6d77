const DATE_TYPES = ['date', 'datetime-local', 'month', 'time']

/**
 * Keeps the other parts of a date when the user deletes one. React then writes the empty value to
 * the attribute `value`, and Firefox would clear all parts. So once a date field has been focused,
 * its attribute no longer changes.
 */
export function keepPartsOfIncompleteDates(): () => void {
  const controller = new AbortController()
  const freezeDateFieldDefaultValue = ({ target }: FocusEvent) => {
    if (target instanceof HTMLInputElement && DATE_TYPES.includes(target.type))
      Object.defineProperty(target, 'defaultValue', FROZEN_DEFAULT_VALUE)
  }
  window.addEventListener('focusin', freezeDateFieldDefaultValue, {
    capture: true,
    signal: controller.signal,
  })
  return () => controller.abort()
}

const FROZEN_DEFAULT_VALUE: PropertyDescriptor & ThisType<HTMLInputElement> = {
  configurable: true,
  get() {
    return this.getAttribute('value') ?? ''
  },
  set() {},
}
