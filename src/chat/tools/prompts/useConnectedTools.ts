import { useEffect, useState } from 'react'
import { loadConnectedTools } from './connectedTools.ts'

/** What the last check has found, for the time until the next one has ended. */
let known: ReadonlySet<string> = new Set()

/** Checks anew for each opening. */
export function useConnectedTools() {
  const [status, setStatus] = useState<'loading' | 'loaded' | 'failed'>('loading')
  useEffect(() => {
    const check = new AbortController()
    void loadConnectedTools(check.signal).then((found) => {
      if (check.signal.aborted) return
      known = found ?? new Set()
      setStatus(found ? 'loaded' : 'failed')
    })
    return () => check.abort()
  }, [])
  return { status, connected: known }
}
