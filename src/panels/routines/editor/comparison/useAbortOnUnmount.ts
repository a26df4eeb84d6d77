import { useEffect, useRef } from 'react'

/** Returns a function that returns a signal, which is aborted when the component is unmounted. */
export function useAbortOnUnmount(): () => AbortSignal {
  const latestController = useRef(new AbortController())
  useEffect(() => {
    // Fast Refresh runs effects again without remounting the component. The controller of the
    // previous run has been aborted then.
    const controller = new AbortController()
    latestController.current = controller
    return () => controller.abort()
  }, [])
  return () => latestController.current.signal
}
