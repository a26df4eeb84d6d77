import { useState } from 'react'

/** Whether `value` has ever been true, for things that stay open once they were opened. */
export function useEverTrue(value: boolean): boolean {
  const [wasTrue, setWasTrue] = useState(value)
  if (value && !wasTrue) setWasTrue(true)
  return wasTrue || value
}
