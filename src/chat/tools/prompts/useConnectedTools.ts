import { useEffect, useState } from 'react'
import { loadConnectedToolKeys } from './connectedTools.ts'

/** The connected tools that the last check found. Used until the next check is complete. */
let lastConnectedTools: ReadonlySet<string> = new Set()

/**
 * Returns the tools that are connected for the user. They are checked each time the prompt library
 * opens.
 */
export function useConnectedTools() {
  const [status, setStatus] = useState<'loading' | 'loaded' | 'failed'>('loading')
  useEffect(() => {
    const check = new AbortController()
    void loadConnectedToolKeys(check.signal).then((found) => {
      if (check.signal.aborted) return
      lastConnectedTools = found ?? new Set()
      setStatus(found ? 'loaded' : 'failed')
    })
    return () => check.abort()
  }, [])
  return { status, connected: lastConnectedTools }
}
