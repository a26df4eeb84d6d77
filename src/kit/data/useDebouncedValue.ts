import { useEffect, useState } from 'react'
import { useRunAfterClick } from '../page/clickTiming.ts'

/**
 * Returns `value` once it hasn't changed for `delayMs`. For example, a search with
 * `useDebouncedValue(text.trim())` doesn't send a request for every keystroke. If the user is
 * clicking at that moment, the new value waits until the click has been handled.
 */
export function useDebouncedValue<Value>(value: Value, delayMs = 300): Value {
  const [debounced, setDebounced] = useState(value)
  const afterClick = useRunAfterClick()
  useEffect(() => {
    let isLatest = true
    const updateDebouncedValue = () => {
      if (isLatest) setDebounced(value)
    }
    const timer = setTimeout(() => afterClick(updateDebouncedValue), delayMs)
    return () => {
      isLatest = false
      clearTimeout(timer)
    }
  }, [value, delayMs, afterClick])
  return debounced
}
