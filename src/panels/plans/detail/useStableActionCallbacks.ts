import { useLayoutEffect, useRef, useState } from 'react'

/**
 * Returns functions that stay the same on every render, so that memoized components don't
 * re-render. Each one calls the latest version of the function in `latest`.
 */
export function useStableActionCallbacks<Actions extends object>(latest: Actions): Actions {
  const latestActions = useRef(latest)
  useLayoutEffect(() => {
    latestActions.current = latest
  })
  const [stableActions] = useState(() => {
    const call =
      (name: keyof Actions) =>
      (...args: unknown[]) =>
        (latestActions.current[name] as (...given: unknown[]) => unknown)(...args)
    const names = Object.keys(latest) as (keyof Actions)[]
    return Object.fromEntries(names.map((name) => [name, call(name)])) as Actions
  })
  return stableActions
}
