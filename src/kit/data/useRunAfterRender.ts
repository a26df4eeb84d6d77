import { useEffect, useEffectEvent, useState } from 'react'

/** Returns a function that calls `work` after the next render. */
export function useRunAfterRender(work: () => void): () => void {
  const [requestCount, setRequestCount] = useState(0)
  const runLatestWork = useEffectEvent(work)
  useEffect(() => {
    if (requestCount > 0) runLatestWork()
  }, [requestCount])
  return () => setRequestCount((count) => count + 1)
}
