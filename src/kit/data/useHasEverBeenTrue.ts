import { useState } from 'react'

/**
 * Returns whether `value` has ever been true. Use it for content that stays mounted once it was
 * opened.
 */
export function useHasEverBeenTrue(value: boolean): boolean {
  const [wasTrue, setWasTrue] = useState(value)
  if (value && !wasTrue) setWasTrue(true)
  return wasTrue || value
}
