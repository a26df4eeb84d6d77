import { useCallback, useLayoutEffect, useRef } from 'react'

/**
 * Returns the same function on every render, for memoized rows:
 * `const open = useStableCallback((id) => …)`. It always calls the latest `work`.
 */
export function useStableCallback<Args extends unknown[], Result>(
  work: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useRef(work)
  useLayoutEffect(() => {
    latest.current = work
  })
  return useCallback((...args: Args) => latest.current(...args), [])
}
