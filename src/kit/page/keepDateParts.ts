const TIMES = ['date', 'datetime-local', 'month', 'time']

/**
 * If one part of a date is deleted, the value is empty, and React writes that to the attribute
 * `value`. Firefox then clears the other parts, too, so the incomplete date looks like none. After
 * such a field has been focused once, its attribute no longer changes.
 */
export function keepDateParts(): () => void {
  const controller = new AbortController()
  const hold = ({ target }: FocusEvent) => {
    if (target instanceof HTMLInputElement && TIMES.includes(target.type))
      Object.defineProperty(target, 'defaultValue', HELD)
  }
  window.addEventListener('focusin', hold, { capture: true, signal: controller.signal })
  return () => controller.abort()
}

const HELD: PropertyDescriptor & ThisType<HTMLInputElement> = {
  configurable: true,
  get() {
    return this.getAttribute('value') ?? ''
  },
  set() {},
}
