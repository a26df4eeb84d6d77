import { useEffect, useState } from 'react'

/** The value once it has rested: `const search = useDebounced(text.trim())` loads nothing at each key. */
export function useDebounced<Value>(value: Value, restMs = 300): Value {
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), restMs)
    return () => clearTimeout(timer)
  }, [value, restMs])
  return settled
}
