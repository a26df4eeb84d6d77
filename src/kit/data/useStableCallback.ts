import { useCallback, useLayoutEffect, useRef } from 'react'

/**
 * The same function from drawing to drawing, for memoised rows:
 * `const open = useStableCallback((id) => …)`. When called, it does what the latest one would.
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
