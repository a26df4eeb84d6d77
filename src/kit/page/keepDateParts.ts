const DATE_TYPES = ['date', 'datetime-local', 'month', 'time']

/**
 * If one part of a date is deleted, the value is empty, and React writes that to the attribute
 * `value`. Firefox then clears the other parts, too, so the incomplete date looks like none. After
 * such a field has been focused once, its attribute no longer changes.
 */
export function keepDateParts(): () => void {
  const controller = new AbortController()
  const handleFocusIn = ({ target }: FocusEvent) => {
    if (target instanceof HTMLInputElement && DATE_TYPES.includes(target.type))
      Object.defineProperty(target, 'defaultValue', FROZEN_DEFAULT_VALUE)
  }
  window.addEventListener('focusin', handleFocusIn, { capture: true, signal: controller.signal })
  return () => controller.abort()
}

const FROZEN_DEFAULT_VALUE: PropertyDescriptor & ThisType<HTMLInputElement> = {
  configurable: true,
  get() {
    return this.getAttribute('value') ?? ''
  },
  set() {},
}
