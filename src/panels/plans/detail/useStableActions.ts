import { useLayoutEffect, useRef, useState } from 'react'

/** Returns functions that stay the same on every render. Each one calls its latest version. */
export function useStableActions<Actions extends object>(latest: Actions): Actions {
  const now = useRef(latest)
  useLayoutEffect(() => {
    now.current = latest
  })
  const [steady] = useState(() => {
    const call =
      (name: keyof Actions) =>
      (...args: unknown[]) =>
        (now.current[name] as (...given: unknown[]) => unknown)(...args)
    const names = Object.keys(latest) as (keyof Actions)[]
    return Object.fromEntries(names.map((name) => [name, call(name)])) as Actions
  })
  return steady
}
