import { useState } from 'react'

/** Whether `value` has ever been true, for things that stay open once they were opened. */
export function useEverTrue(value: boolean): boolean {
  const [wasTrue, setWas] = useState(value)
  if (value && !wasTrue) setWas(true)
  return wasTrue || value
}
