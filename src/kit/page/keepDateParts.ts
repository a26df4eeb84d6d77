const TIMES = ['date', 'datetime-local', 'month', 'time']

/**
 * A date of which one part was deleted is empty, and React repeats that in the attribute `value`. Firefox
 * then clears the other parts too, and half a date looks like none. From the first time that such a
 * field has the focus its attribute stays as it is.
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
