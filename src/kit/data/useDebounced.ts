import { useEffect, useState } from 'react'
import { useAfterPress } from '../page/useAfterPress.ts'

/**
 * The value once it has rested: `const search = useDebounced(text.trim())` loads nothing at each key. What
 * is being pressed by then hears of the press before anything changes.
 */
export function useDebounced<Value>(value: Value, restMs = 300): Value {
  const [settled, setSettled] = useState(value)
  const afterPress = useAfterPress()
  useEffect(() => {
    let isLatest = true
    const settle = () => isLatest && setSettled(value)
    const timer = setTimeout(() => afterPress(settle), restMs)
    return () => {
      isLatest = false
      clearTimeout(timer)
    }
  }, [value, restMs, afterPress])
  return settled
}
