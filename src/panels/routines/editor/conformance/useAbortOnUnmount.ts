import { useEffect, useRef } from 'react'

/** Returns a function that returns a signal, which is aborted when the component is unmounted. */
export function useAbortOnUnmount(): () => AbortSignal {
  const controller = useRef(new AbortController())
  useEffect(() => {
    // Fast Refresh runs effects again without remounting the component, after it has aborted the
    // signal.
    if (controller.current.signal.aborted) controller.current = new AbortController()
    return () => controller.current.abort()
  }, [])
  return () => controller.current.signal
}
