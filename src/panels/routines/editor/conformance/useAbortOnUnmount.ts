import { useEffect, useRef } from 'react'

/** Returns a function that returns a signal, which is aborted when the component is unmounted. */
export function useAbortOnUnmount(): () => AbortSignal {
  const controller = useRef(new AbortController())
  useEffect(() => {
    // Fast Refresh runs the cleanup below and then this effect again, without remounting the
    // component. The signal has been aborted then.
    if (controller.current.signal.aborted) controller.current = new AbortController()
    return () => controller.current.abort()
  }, [])
  return () => controller.current.signal
}
